import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { count } from '../client/inputs.ts'
import { listRepos } from '../repos/list-repos.ts'

export const fn = defineFunction({
  name: 'github.repos',
  app: 'github',
  tier: 'read',
  says: withAccount(
    'List GitHub repositories, most recently pushed first: those you can work in, or an owner’s; `words` narrows them',
    ACCOUNT,
  ),
  input: z.object({
    owner: z.string().optional().describe('An organisation or a person'),
    words: z.string().optional(),
    count: count(30),
  }),
  effect: ['reads'],
  needs: ['github'],
  story: {
    doing: ({ owner }) => (owner ? `Reading ${owner}’s repositories` : 'Reading your repositories'),
    done: (_, { summary }) => summary ?? 'Read the repositories',
  },
  run: listRepos,
})
