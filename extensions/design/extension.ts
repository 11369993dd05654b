import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'design',
  name: 'Design',
  logo: '<svg viewBox="0 0 24 24"><path fill="none" stroke="currentColor" stroke-width="1.6" stroke-linejoin="round" d="M4 20l1-4.5L16 4.5a2.1 2.1 0 0 1 3 0l.5.5a2.1 2.1 0 0 1 0 3L8.5 19zM13.5 7l3.5 3.5"/></svg>',
  what: 'Apps and websites drawn as screens that you can try, change and build',
  group: 'Make',
  rail: 'pinnable',
  line: 'designs: apps, websites and vector drawings, drawn as screens or variations and changed in words',
})
