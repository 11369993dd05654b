import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { count, pullState, repo } from '../client/inputs.ts'
import { listPulls } from '../pulls/list-pulls.ts'

export const fn = defineFunction({
  name: 'github.prs',
  app: 'github',
  tier: 'read',
  says: withAccount('List a GitHub repository’s pull requests by state', ACCOUNT),
  input: z.object({ repo, state: pullState, count: count(30) }),
  effect: ['reads'],
  needs: ['github'],
  story: {
    doing: (input) => `Reading the pull requests in ${input.repo}`,
    done: (_, { summary }) => summary ?? 'Read the pull requests',
  },
  run: listPulls,
})
