import { defineExtension } from '#packages/engine'

export const extension = defineExtension({
  id: 'code',
  name: 'Code',
  logo: '<svg viewBox="0 0 24 24"><path fill="none" stroke="currentColor" stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round" d="M8.5 7 3.5 12l5 5M15.5 7l5 5-5 5"/></svg>',
  what: 'Claude Code and Codex work in your projects, on your own plan',
  group: 'Make',
  rail: 'pinnable',
  line: 'coding sessions: Claude Code or Codex changes one of your projects',
})
