import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'spaces',
  name: 'Spaces',
  logo: '<path class="t2" transform="rotate(-28 12 12)" d="M.8 12c0-2.4 5-3.9 11.2-3.9S23.2 9.6 23.2 12h-2.4c0-1.1-3.9-1.9-8.8-1.9S3.2 10.9 3.2 12z"/><circle class="t1" cx="12" cy="12" r="6.5"/><path class="t2" transform="rotate(-28 12 12)" d="M.8 12c0 2.4 5 3.9 11.2 3.9S23.2 14.4 23.2 12h-2.4c0 1.1-3.9 1.9-8.8 1.9S3.2 13.1 3.2 12z"/>',
  what: 'One place for each part of your life: what belongs to it, and what runs for it',
  group: 'Talk',
  rail: 'fixed',
  place: 'your spaces',
  line: 'your spaces: make one, put things and sources in it, and have automations run for it',
})
