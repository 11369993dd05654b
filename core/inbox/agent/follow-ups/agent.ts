import { defineAgent } from '#packages/agent'
import { followUpDirectives } from './directives.ts'
import { type FollowUpState, NO_MESSAGE } from './state.ts'

/**
 * Starts the next step of a message in the app where it belongs. What it reads was written by
 * someone else, so it reaches no more than what can begin such a step.
 */
export const agent = defineAgent<FollowUpState>({
  name: 'inbox',
  owner: 'inbox',
  role: 'agent',
  runners: ['builtin'],
  session: 'follow-up',
  directives: followUpDirectives,
  empty: NO_MESSAGE,
  allow: ['inbox.item', 'code.change', 'studio.image', 'lab.task', 'design.task', 'chat.start'],
  writes: [],
})
