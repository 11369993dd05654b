import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { saidOf } from '../conversations/place-words.ts'
import { sendMessage, whereItGoes } from '../messages/send-message.ts'

export const fn = defineFunction({
  name: 'slack.send',
  tier: 'action',
  says: withAccount('Send a message on Slack as you, to a channel or a person', ACCOUNT),
  input: z.object({
    channel: z.string().min(1).describe('A channel as #web, a person as @handle, or a link'),
    text: z.string().min(1),
    thread: z
      .string()
      .min(1)
      .optional()
      .describe('To answer in a thread: the link of a message in it, or its first message’s ts'),
  }),
  effect: ['sends'],
  needs: ['slack'],
  story: {
    doing: ({ channel }) => `Sending a message to ${saidOf(channel)} on Slack`,
    done: (_, { summary }) => summary ?? 'Sent',
  },
  // The person’s own press isn’t asked about, and needn’t wait for the words.
  settle: (message, call) => (call.caller.user ? undefined : whereItGoes(message, call)),
  run: sendMessage,
})
