import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { count, repo, state } from '../client/inputs.ts'
import { listIssues } from '../issues/list-issues.ts'

export const fn = defineFunction({
  name: 'github.issues',
  app: 'github',
  tier: 'read',
  says: withAccount(
    'List a GitHub repository’s issues by state or by words; your own when no repository is given',
    ACCOUNT,
  ),
  input: z.object({
    repo: repo.optional(),
    state,
    words: z.string().optional(),
    count: count(30),
  }),
  effect: ['reads'],
  needs: ['github'],
  story: {
    doing: (input) => (input.repo ? `Reading the issues in ${input.repo}` : 'Reading your issues'),
    done: (_, { summary }) => summary ?? 'Read the issues',
  },
  run: listIssues,
})
