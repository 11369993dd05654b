import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'spaces',
  name: 'Spaces',
  logo: '<svg viewBox="0 0 24 24"><path fill="none" stroke="currentColor" stroke-width="1.6" stroke-linecap="round" d="M12 6.5a5.5 5.5 0 1 1 0 11 5.5 5.5 0 0 1 0-11ZM3.5 16.5c3.5 1.5 13.5-3 17-9"/></svg>',
  what: 'One place for each part of your life: what belongs to it, and what runs for it',
  group: 'Talk',
  rail: 'fixed',
  place: 'your spaces',
  line: 'your spaces: make one, put things and sources in it, and have automations run for it',
})
