import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { number, repo } from '../client/inputs.ts'
import { oneIssue } from '../issues/one-issue.ts'

export const fn = defineFunction({
  name: 'github.issue',
  app: 'github',
  tier: 'read',
  says: withAccount('Read one GitHub issue with its comments', ACCOUNT),
  input: z.object({ repo, number }),
  effect: ['reads'],
  needs: ['github'],
  story: {
    doing: (input) => `Reading #${input.number} in ${input.repo}`,
    done: (_, { summary }) => summary ?? 'Read the issue',
  },
  run: oneIssue,
})
