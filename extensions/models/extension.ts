import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'models',
  name: 'Models',
  logo: '<svg viewBox="0 0 24 24"><path fill="none" stroke="currentColor" stroke-width="1.6" stroke-linejoin="round" d="M12 3.5 19.5 8v8L12 20.5 4.5 16V8zM4.5 8l7.5 4.5L19.5 8M12 12.5v8"/></svg>',
  what: 'Your models: where each runs, what it costs, and who does which work',
  group: 'Manage',
  rail: 'fixed',
  line: 'your models: find, add and price them, and set who does which work',
})
