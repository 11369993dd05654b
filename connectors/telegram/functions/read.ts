import { z } from 'zod'
import { count, defineFunction, timeOf, whenOf, withAccount } from '#packages/contracts'
import { readMessages } from '../chats/read.ts'
import { ACCOUNT } from '../client/addresses.ts'

export const fn = defineFunction({
  name: 'telegram.read',
  tier: 'read',
  says: withAccount(
    'The messages sent to your Telegram bot, from one chat or all: since a time (“today”, “yesterday”, a date) and from one person (@handle or name) when said. Telegram keeps about a day of them',
    ACCOUNT,
  ),
  input: z.object({
    chat: z.string().optional(),
    since: z.union([z.string(), z.number()]).optional(),
    from: z.string().min(1).optional(),
  }),
  effect: ['reads'],
  needs: ['telegram'],
  story: {
    doing: () => 'Reading the messages to your bot',
    done: (_, { summary }) => summary || 'Read the messages',
  },
  async run({ chat, since: said, from }, ctx) {
    const since = timeOf(said, ctx.now())
    const messages = await readMessages({ chat, since, from })
    const many = messages.length ? count(messages.length, 'message') : 'No new messages'
    const whose = from ? ` from ${from}` : ''
    const when = since === undefined ? '' : ` since ${whenOf(since)}`
    return { summary: `${many} to your bot${whose}${when}`, data: messages }
  },
})
