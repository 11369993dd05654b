import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { listPeople } from '../people/list-people.ts'

export const fn = defineFunction({
  name: 'slack.users',
  tier: 'read',
  says: withAccount('Find people on Slack by name, handle, title or email address', ACCOUNT),
  input: z.object({ words: z.string().min(1), count: z.int().min(1).max(100).default(20) }),
  effect: ['reads'],
  needs: ['slack'],
  story: {
    doing: ({ words }) => `Looking for “${words}” on Slack`,
    done: (_, { summary }) => summary ?? 'Looked',
  },
  run: listPeople,
})
