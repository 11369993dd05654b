import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { askAboutPull } from '../changes/ask-about-pull.ts'
import { addReview, reviewWords } from '../changes/review.ts'
import { ACCOUNT } from '../client/account-words.ts'
import { number, repo } from '../client/inputs.ts'

export const fn = defineFunction({
  name: 'github.add_review',
  app: 'github',
  tier: 'action',
  says: withAccount(
    'Review a GitHub pull request as you: approve it, or ask for changes or comment in `text`',
    ACCOUNT,
  ),
  input: z.object({
    repo,
    number,
    as: z.enum(['approve', 'changes', 'comment']),
    text: z.string().optional(),
    commit: z.string().optional().describe('The sha of the newest that was looked at'),
  }),
  effect: ['changes', 'sends'],
  needs: ['github'],
  story: {
    doing: (input) => `Reviewing #${input.number} in ${input.repo}`,
    done: (_, { summary }) => summary ?? 'Reviewed the pull request',
  },
  settle: (input, ctx) =>
    ctx.caller.user ? undefined : askAboutPull(input, reviewWords(input.as), ctx),
  run: addReview,
})
