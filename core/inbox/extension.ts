import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'inbox',
  name: 'Inbox',
  logo: '<path class="t2" d="M6 4h12l3 9h-5l-1.5 3h-5L8 13H3z"/><path class="t1" d="M3 14h4.4l1.5 3h6.2l1.5-3H21v4a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2z"/>',
  what: 'The messages of your accounts in one place; fold, answer and find them',
  group: 'Talk',
  rail: 'fixed',
  place: 'your Inbox',
  line: 'the messages of your accounts: read, find, answer and fold them',
})
