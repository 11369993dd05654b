import { defineAgent } from '#packages/agent'
import { platformWords } from '#packages/os'
import { directives } from './directives.ts'
import type { ChatAgentState } from './state.ts'

/** The agent that answers in chats. It may call whatever the person could press. */
export const agent = defineAgent<ChatAgentState>({
  name: 'chat',
  owner: 'chat',
  role: 'agent',
  runners: ['builtin'],
  session: 'chat',
  directives,
  empty: { apps: [], services: [], offline: [], words: platformWords() },
  allow: ['*'],
  writes: [],
})
