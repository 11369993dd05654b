import { defineFunction } from '#packages/contracts'
import { applyComments, COMMENTS_INPUT } from '../engine/asks/apply-comments.ts'
import { drawPrice } from '../engine/asks/draw-price.ts'

export const fn = defineFunction({
  name: 'design.apply_comments',
  tier: 'tool',
  says: 'Send every open comment on a screen as one change',
  input: COMMENTS_INPUT,
  effect: ['changes', 'spends'],
  makes: 'page',
  who: { role: 'pages' },
  estimate: (input) => drawPrice(input),
  story: {
    doing: () => 'Making the changes in the comments',
    done: (_, { summary }) => summary || 'Changed',
  },
  run: applyComments,
})
