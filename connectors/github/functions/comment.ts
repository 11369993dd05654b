import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { askAbout } from '../changes/ask-about.ts'
import { comment } from '../changes/comment.ts'
import { ACCOUNT } from '../client/account-words.ts'
import { number, repo } from '../client/inputs.ts'

export const fn = defineFunction({
  name: 'github.comment',
  app: 'github',
  tier: 'action',
  says: withAccount('Comment on a GitHub issue or pull request, as you', ACCOUNT),
  input: z.object({ repo, number, text: z.string().trim().min(1) }),
  effect: ['sends'],
  needs: ['github'],
  story: {
    doing: (input) => `Commenting on #${input.number} in ${input.repo}`,
    done: (input) => `Commented on #${input.number} in ${input.repo}`,
  },
  settle: (input) => askAbout(input, 'Comment on'),
  run: comment,
})
