import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { chatName } from '../chats/names.ts'
import { sendTo, whereItGoes } from '../chats/send.ts'
import { ACCOUNT } from '../client/addresses.ts'

export const fn = defineFunction({
  name: 'telegram.send',
  tier: 'action',
  says: withAccount('Send a message through your Telegram bot to a chat that wrote to it', ACCOUNT),
  input: z.object({ chat: z.string().min(1), text: z.string().min(1) }),
  effect: ['sends'],
  needs: ['telegram'],
  story: {
    doing: ({ chat }) => `Sending a message to ${chat}`,
    done: ({ chat }) => `Sent a message to ${chat}`,
  },
  settle: ({ chat }, call) => whereItGoes(chat, call),
  async run({ chat: to, text }, call) {
    const { chat, message_id: id } = await sendTo(to, text, call)
    return { summary: `Sent to ${chatName(chat)}`, data: { chat: chat.id, id } }
  },
})
