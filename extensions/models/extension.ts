import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'models',
  name: 'Models',
  logo: '<path class="t2" d="M11.2 12v9L4 16.5v-9z"/><path class="t1" d="m12 2.5 8 4.3-8 4.4-8-4.4zM20 8v8.5L12.8 21v-9z"/>',
  what: 'Your models: where each runs, what it costs, and who does which work',
  group: 'Manage',
  rail: 'fixed',
  line: 'your models: find, add and price them, and set who does which work',
})
