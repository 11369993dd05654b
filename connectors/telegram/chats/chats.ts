import { line, whenOf } from '#packages/contracts'
import { client } from '../client/index.ts'
import type { Message } from '../client/types.ts'
import { chatName } from './names.ts'

const LAST_LETTERS = 100

/** The chats that wrote to the bot, the latest first. */
export async function latelyWritten() {
  const chats = new Map<number, { messages: number; last: Message }>()
  for (const message of await client.messages()) {
    const { id } = message.chat
    chats.set(id, { messages: (chats.get(id)?.messages ?? 0) + 1, last: message })
  }
  return [...chats.values()]
    .toSorted((a, b) => b.last.date - a.last.date)
    .map(({ messages, last: { chat, text, caption, date } }) => ({
      id: String(chat.id),
      chat: chatName(chat),
      kind: chat.type,
      messages,
      last: line(text || caption || '(no words)', LAST_LETTERS),
      when: whenOf(date * 1000),
    }))
}
