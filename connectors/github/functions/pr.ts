import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { number, repo } from '../client/inputs.ts'
import { onePull } from '../pulls/one-pull.ts'

export const fn = defineFunction({
  name: 'github.pr',
  app: 'github',
  tier: 'read',
  says: withAccount(
    'Read one GitHub pull request as text: its state, reviews, description and changed files; give its link, or a repository and a number',
    ACCOUNT,
  ),
  input: z.object({ repo, number: number.optional() }),
  effect: ['reads'],
  needs: ['github'],
  story: {
    doing: () => 'Reading the pull request',
    done: (_, { summary }) => summary ?? 'Read the pull request',
  },
  run: onePull,
})
