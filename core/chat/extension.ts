import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'chat',
  name: 'Chat',
  logo: '<path class="t1" d="M5 4h14a2 2 0 0 1 2 2v9a2 2 0 0 1-2 2h-8l-5 4v-4H5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2z"/>',
  what: 'Ask for anything; it answers, or has your extensions and accounts do it',
  group: 'Talk',
  rail: 'fixed',
  place: 'your chats',
  line: 'your chats: start, find, read and rename them',
})
