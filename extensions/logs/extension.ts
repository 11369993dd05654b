import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'logs',
  name: 'Logs',
  logo: '<path class="t1" d="M4 5h16v3H4z"/><path class="t2" d="M4 10.5h16v3H4zM4 16h10v3H4z"/>',
  what: 'Everything that ran: what it did, what it cost, what went wrong',
  group: 'Manage',
  rail: 'fixed',
  line: 'everything that ran: what it did, cost and made, and running it again',
})
