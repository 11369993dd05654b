import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { count, repo, time } from '../client/inputs.ts'
import { listCommits } from '../repos/commits.ts'

export const fn = defineFunction({
  name: 'github.commits',
  app: 'github',
  tier: 'read',
  says: withAccount(
    'List a GitHub repository’s commits, newest first: of a branch, by an author, in a span of time',
    ACCOUNT,
  ),
  input: z.object({
    repo,
    since: time.optional(),
    until: time.optional(),
    branch: z.string().optional(),
    author: z.string().optional().describe('A login'),
    count: count(30),
  }),
  effect: ['reads'],
  needs: ['github'],
  story: {
    doing: (input) => `Reading the commits in ${input.repo}`,
    done: (_, { summary }) => summary ?? 'Read the commits',
  },
  run: (input, { now }) => listCommits(input, now()),
})
