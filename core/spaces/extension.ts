import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'spaces',
  name: 'Spaces',
  logo: '<path class="t2" fill-rule="evenodd" d="M20.6 5.2c2.2 2.4-1.4 7.3-7 10.8S2.9 20.6 1.9 18.4c-.6-1.3.1-3.1 1.6-5 .1.8.3 1.5.6 2.2-.3.7-.4 1.2-.3 1.5.5 1.1 4.7-.1 9-2.8s7.3-6 6.5-7.5c-.2-.3-.7-.5-1.5-.5-.5-.4-1.1-.8-1.7-1.1 2-.6 3.7-.8 4.5 0z"/><circle class="t1" cx="11" cy="11" r="6"/>',
  what: 'One place for each part of your life: what belongs to it, and what runs for it',
  group: 'Talk',
  rail: 'fixed',
  place: 'your spaces',
  line: 'your spaces: make one, put things and sources in it, and have automations run for it',
})
