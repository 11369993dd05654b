import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'inbox',
  name: 'Inbox',
  logo: '<svg viewBox="0 0 24 24"><path fill="none" stroke="currentColor" stroke-width="1.6" stroke-linejoin="round" d="M4 13.5 6.5 5.5h11l2.5 8v5H4zM4 13.5h4.5l1.5 2.5h4l1.5-2.5H20"/></svg>',
  what: 'The messages of your accounts in one place; fold, answer and find them',
  group: 'Talk',
  rail: 'fixed',
  place: 'your Inbox',
  line: 'the messages of your accounts: read, find, answer and fold them',
})
