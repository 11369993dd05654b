import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { unread } from '../conversations/unread.ts'

export const fn = defineFunction({
  name: 'slack.unread',
  tier: 'read',
  says: withAccount(
    'What is unread on Slack: each conversation, how many messages, and the newest',
    ACCOUNT,
  ),
  input: z.object({
    count: z.int().min(1).max(50).default(20).describe('The most conversations looked at'),
  }),
  effect: ['reads'],
  needs: ['slack'],
  story: {
    doing: () => 'Looking for what is unread on Slack',
    done: (_, { summary }) => summary ?? 'Looked',
  },
  run: (input, { now }) => unread(input, now()),
})
