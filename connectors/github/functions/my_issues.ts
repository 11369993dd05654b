import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { count, repo, state } from '../client/inputs.ts'
import { ISSUE_ROLES, mine } from '../issues/my-issues.ts'

export const fn = defineFunction({
  name: 'github.my_issues',
  app: 'github',
  tier: 'read',
  says: withAccount(
    'List your own GitHub issues: those assigned to you, else those you opened; or by your role in them',
    ACCOUNT,
  ),
  input: z.object({
    repo: repo.optional(),
    state,
    role: z.enum(ISSUE_ROLES).optional(),
    words: z.string().optional(),
    count: count(30),
  }),
  effect: ['reads'],
  needs: ['github'],
  story: {
    doing: () => 'Reading your issues',
    done: (_, { summary }) => summary ?? 'Read your issues',
  },
  run: mine,
})
