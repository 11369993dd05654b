import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { searchMessages } from '../messages/search-messages.ts'

export const fn = defineFunction({
  name: 'slack.search',
  tier: 'read',
  says: withAccount(
    'Search all messages on Slack, with its own search words, like in:#web from:@ada has:link',
    ACCOUNT,
  ),
  input: z.object({
    words: z.string().min(1),
    count: z.int().min(1).max(100).default(20),
    newest: z.boolean().default(false).describe('The newest first, not the best'),
  }),
  effect: ['reads'],
  needs: ['slack'],
  story: {
    doing: ({ words }) => `Searching Slack for “${words}”`,
    done: (_, { summary }) => summary ?? 'Searched Slack',
  },
  run: searchMessages,
})
