import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'apps',
  name: 'Extensions',
  logo: '<path class="t1" d="M4 4h7v7H4zM4 13h7v7H4zM13 13h7v7h-7z"/><path class="t2" d="m16.500 2.500 5 5-5 5-5-5z"/>',
  what: 'Every extension: what it does and may reach, and making one of your own by talking',
  group: 'Manage',
  rail: 'fixed',
  line: 'every extension: what each is for, and which are on the rail',
})
