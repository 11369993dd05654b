import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT } from '../client/account-words.ts'
import { addReaction, whereItReacts } from '../messages/react.ts'

const text = z.string().optional()

export const fn = defineFunction({
  name: 'slack.add_reaction',
  tier: 'action',
  says: withAccount('React to a Slack message with an emoji, as you', ACCOUNT),
  input: z.object({
    message: z
      .union([z.string(), z.object({ link: text, id: text, ref: text })], {
        error: 'must be its link, or the message as Inbox has it',
      })
      .describe('Its link, or the message as Inbox has it'),
    emoji: z.string().min(1).describe('Its name on Slack, like eyes, or the emoji itself'),
  }),
  // Everyone there sees it.
  effect: ['sends'],
  needs: ['slack'],
  story: {
    doing: () => 'Reacting to a message on Slack',
    done: (_, { summary }) => summary ?? 'Reacted',
  },
  settle: ({ message, emoji }, { caller }) =>
    caller.user ? undefined : whereItReacts(message, emoji),
  run: ({ message, emoji }) => addReaction(message, emoji),
})
