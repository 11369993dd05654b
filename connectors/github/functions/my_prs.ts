import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { count, pullState, repo } from '../client/inputs.ts'
import { myPulls, PULL_ROLES } from '../pulls/my-pulls.ts'

export const fn = defineFunction({
  name: 'github.my_prs',
  app: 'github',
  tier: 'read',
  says: withAccount(
    'List GitHub pull requests that wait for your review (`review`) and those you opened (`authored`)',
    ACCOUNT,
  ),
  input: z.object({
    repo: repo.optional(),
    state: pullState,
    role: z.enum(PULL_ROLES).optional(),
    count: count(30),
  }),
  effect: ['reads'],
  needs: ['github'],
  story: {
    doing: () => 'Reading your pull requests',
    done: (_, { summary }) => summary ?? 'Read your pull requests',
  },
  run: myPulls,
})
