import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { readThread } from '../messages/read-thread.ts'

export const fn = defineFunction({
  name: 'slack.thread',
  tier: 'read',
  says: withAccount(
    'Read a Slack thread, the message and its replies, by the link of any message in it',
    ACCOUNT,
  ),
  input: z.object({
    link: z.string().min(1).optional(),
    channel: z.string().min(1).optional(),
    ts: z.string().min(1).optional().describe('Of the first message, as slack.read gives it'),
  }),
  effect: ['reads'],
  needs: ['slack'],
  story: {
    doing: () => 'Reading a thread on Slack',
    done: (_, { summary }) => summary ?? 'Read the thread',
  },
  run: readThread,
})
