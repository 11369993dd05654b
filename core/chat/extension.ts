import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'chat',
  name: 'Chat',
  logo: '<svg viewBox="0 0 24 24"><path fill="none" stroke="currentColor" stroke-width="1.6" stroke-linejoin="round" d="M4 5.5h16v11H10.5L6 20v-3.5H4z"/></svg>',
  what: 'Ask for anything; it answers, or has your apps and accounts do it',
  group: 'Talk',
  rail: 'fixed',
  place: 'your chats',
  line: 'your chats: start, find, read and rename them',
})
