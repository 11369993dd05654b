import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'design',
  name: 'Design',
  logo: '<path class="t2" d="M3 17.5 14.5 6l3.5 3.5L6.5 21H3z"/><path class="t1" d="m15.5 5 2-2L21 6.5l-2 2z"/>',
  what: 'Apps and websites drawn as screens that you can try, change and build',
  group: 'Make',
  rail: 'pinnable',
  line: 'designs: apps, websites and vector drawings, drawn as screens or variations and changed in words',
})
