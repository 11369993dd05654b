import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'logs',
  name: 'Logs',
  logo: '<svg viewBox="0 0 24 24"><path fill="none" stroke="currentColor" stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round" d="M5 6.5h14M5 12h14M5 17.5h9"/></svg>',
  what: 'Everything that ran: what it did, what it cost, what went wrong',
  group: 'Manage',
  rail: 'fixed',
  line: 'everything that ran: what it did, cost and made, and running it again',
})
