import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'tessary',
  name: 'The Tessary',
  logo: '<svg viewBox="0 0 24 24"><path fill="none" stroke="currentColor" stroke-width="1.6" stroke-linejoin="round" stroke-linecap="round" d="M4 16c0-3 3.6-5 8-5s8 2 8 5-3.6 4-8 4-8-1-8-4zM12 11V4M12 4c2-1.4 4-1 5 1-2 1-4 .7-5-1zM12 4c-2-1.4-4-1-5 1 2 1 4 .7 5-1z"/></svg>',
  what: 'Your devices, your friends and your chats with them',
  group: 'Talk',
  rail: 'fixed',
  place: 'the Tessary',
  line: 'your linked devices and your friends: which are on, and notices to them',
})
