import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { listChannels } from '../conversations/list-channels.ts'

export const fn = defineFunction({
  name: 'slack.channels',
  tier: 'read',
  says: withAccount(
    'Your Slack channels, the most recently active first: what each is about and when it last had a message',
    ACCOUNT,
  ),
  input: z.object({
    words: z
      .string()
      .min(1)
      .optional()
      .describe('Only channels whose name or topic holds these words'),
    count: z.int().min(1).max(200).default(30),
  }),
  effect: ['reads'],
  needs: ['slack'],
  story: {
    doing: () => 'Reading your Slack channels',
    done: (_, { summary }) => summary ?? 'Read your channels',
  },
  run: listChannels,
})
