import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { changeRead } from '../conversations/change-read.ts'

export const fn = defineFunction({
  name: 'slack.change_read',
  tier: 'action',
  says: withAccount(
    'Change what you have read in direct and group messages on Slack: all up to a message (`ts`), and nothing after it',
    ACCOUNT,
  ),
  input: z.object({
    channel: z.string().min(1),
    ts: z.string().regex(/^\d{10}\.\d{6}$/, 'is a message’s ts, like 1700000000.000100'),
  }),
  effect: ['changes'],
  needs: ['slack'],
  undo: 'Open the conversation on Slack: it is read then.',
  story: {
    doing: () => 'Changing what you have read on Slack',
    done: (_, { summary }) => summary ?? 'Changed what you have read',
  },
  run: changeRead,
})
