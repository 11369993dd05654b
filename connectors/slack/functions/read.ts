import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { saidOf } from '../conversations/place-words.ts'
import { readMessages } from '../messages/read-messages.ts'

export const fn = defineFunction({
  name: 'slack.read',
  tier: 'read',
  says: withAccount(
    'Read the latest messages of a Slack channel, group or direct message, the oldest first',
    ACCOUNT,
  ),
  input: z.object({
    channel: z.string().min(1).describe('A channel as #web, a person as @handle, or a link'),
    since: z
      .union([z.string(), z.number()])
      .optional()
      .describe('Like yesterday, 3 days ago or 2026-03-01'),
    count: z.int().min(1).max(200).default(30),
  }),
  effect: ['reads'],
  needs: ['slack'],
  story: {
    doing: ({ channel }) => `Reading ${saidOf(channel)} on Slack`,
    done: (_, { summary }) => summary ?? 'Read the messages',
  },
  run: (input, { now }) => readMessages(input, now()),
})
