import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { count, repo } from '../client/inputs.ts'
import { SEARCH_KINDS, search } from '../search/search.ts'

export const fn = defineFunction({
  name: 'github.search',
  app: 'github',
  tier: 'read',
  says: withAccount(
    'Search GitHub for issues, pull requests, code, repositories or commits, everywhere or in one repository or owner; GitHub’s own search words work',
    ACCOUNT,
  ),
  input: z.object({
    words: z.string().min(1),
    kind: z.enum(SEARCH_KINDS).default('issues'),
    repo: repo.optional(),
    owner: z.string().optional().describe('An organisation, or for repositories also a person'),
    count: count(20),
  }),
  effect: ['reads'],
  needs: ['github'],
  story: {
    doing: ({ words }) => `Searching GitHub for “${words}”`,
    done: (_, { summary }) => summary ?? 'Searched GitHub',
  },
  run: search,
})
