import { type Caller, defineFunction } from '#packages/contracts'
import { commentInput, commentOn } from '../engine/press/comment-on.ts'

export const fn = defineFunction({
  name: 'design.comment',
  tier: 'tool',
  says: 'Pin a comment on a screen, on one of its targets; or resolve, reopen or remove one',
  input: commentInput,
  effect: ['changes'],
  story: {
    doing: ({ comment }) => (comment ? 'Changing a comment' : 'Pinning a comment'),
    done: (_, { summary }) => summary || 'Done',
  },
  run: (input, { caller }) => commentOn(input, commentWriter(caller)),
})

function commentWriter({ origin, user }: Caller) {
  return origin === 'chat' && !user ? 'Chat' : 'You'
}
