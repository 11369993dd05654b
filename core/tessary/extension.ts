import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'tessary',
  name: 'The Tessary',
  logo: '<path class="t2" d="M2.5 15.5h19c0 3.6-4 5.5-9.5 5.5s-9.5-1.9-9.5-5.5z"/><path class="t1" d="M11 14V9.5C6.5 10 4.2 7.5 4 3.5c4.2-.2 7 1.6 8 5 1-3.4 3.8-5.2 8-5-.2 4-2.5 6.5-7 6V14z"/>',
  what: 'Your devices, your friends and your chats with them',
  group: 'Talk',
  rail: 'fixed',
  place: 'the Tessary',
  line: 'your linked devices and your friends: which are on, and notices to them',
})
