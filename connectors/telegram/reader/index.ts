import { defineReader, type ReaderItem } from '#packages/engine'
import { fullName } from '../chats/names.ts'
import { sendTo } from '../chats/send.ts'
import { wordsOf } from '../chats/words.ts'
import { LINKS } from '../client/addresses.ts'
import { client } from '../client/index.ts'
import type { Message } from '../client/types.ts'

export const reader = defineReader({
  identity: client.identity,
  items: async (since) => (await client.messagesSince(since)).map(itemOf),
  async send({ thread, text }) {
    await sendTo(thread, text)
  },
})

function itemOf(message: Message): ReaderItem {
  const { chat, from, date, message_id } = message
  const handle = from?.username && `@${from.username}`
  // A channel’s posts have no sender.
  const name = from ? fullName(from) || handle || 'Someone' : chat.title || 'A channel'
  const group = chat.title || (chat.username && `@${chat.username}`) || 'a group'
  return {
    id: `${chat.id}/${message_id}`,
    thread: String(chat.id),
    from: { name, ...(handle && { handle }) },
    text: wordsOf(message),
    at: date * 1000,
    link: linkOf(message),
    kind: 'message',
    place: chat.type === 'private' ? name : group,
  }
}

/** The message where anyone can see it, else whoever wrote it. */
function linkOf({ chat, from, message_id }: Message): string {
  if (chat.type !== 'private' && chat.username) return `${LINKS}/${chat.username}/${message_id}`
  if (from?.username) return `${LINKS}/${from.username}`
  return `tg://user?id=${from?.id ?? chat.id}`
}
