import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'settings',
  name: 'Settings',
  logo: '<path class="t2" d="M3 6.5h18V9H3zM3 15h18v2.5H3z"/><circle class="t1" cx="15.5" cy="7.75" r="3.2"/><circle class="t1" cx="8.5" cy="16.25" r="3.2"/>',
  what: 'Your accounts, places and looks, and what is asked before it happens',
  group: 'Manage',
  rail: 'fixed',
  line: 'your settings: accounts, the work folder, spending and themes',
})
