import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'settings',
  name: 'Settings',
  logo: '<svg viewBox="0 0 24 24"><path fill="none" stroke="currentColor" stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round" d="M4 7.5h9M17 7.5h3M4 16.5h3M11 16.5h9"/><circle cx="15" cy="7.5" r="2" fill="none" stroke="currentColor" stroke-width="1.6"/><circle cx="9" cy="16.5" r="2" fill="none" stroke="currentColor" stroke-width="1.6"/></svg>',
  what: 'Your accounts, folders and looks, and what is asked before it happens',
  group: 'Manage',
  rail: 'fixed',
  line: 'your settings: accounts, the work folder, spending and themes',
})
