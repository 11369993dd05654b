import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'code',
  name: 'Code',
  logo: '<path class="t1" d="m3 6.5 2-2 7 7.5-7 7.5-2-2L8 12z"/><path class="t2" d="M12 17h9v3h-9z"/>',
  what: 'Claude Code and Codex work in your projects, on your own plan',
  group: 'Make',
  rail: 'pinnable',
  line: 'coding sessions: Claude Code or Codex changes one of your projects',
})
