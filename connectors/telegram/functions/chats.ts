import { z } from 'zod'
import { count, defineFunction, withAccount } from '#packages/contracts'
import { latelyWritten } from '../chats/chats.ts'
import { ACCOUNT } from '../client/addresses.ts'

export const fn = defineFunction({
  name: 'telegram.chats',
  tier: 'read',
  says: withAccount(
    'The Telegram chats that wrote to your bot lately (Telegram keeps about a day of them), each with its last message',
    ACCOUNT,
  ),
  input: z.object({}),
  effect: ['reads'],
  needs: ['telegram'],
  story: {
    doing: () => 'Reading the chats with your bot',
    done: (_, { summary }) => summary || 'Read the chats',
  },
  async run() {
    const chats = await latelyWritten()
    const many = chats.length ? count(chats.length, 'chat') : 'No chats'
    return { summary: `${many} wrote to your bot lately`, data: chats }
  },
})
