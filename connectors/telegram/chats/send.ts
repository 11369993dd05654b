import { missing, TessaryError } from '#packages/contracts'
import { onlyOnce } from '#packages/engine'
import { client } from '../client/index.ts'
import type { Message } from '../client/types.ts'
import { chatName, fits } from './names.ts'

/** Sends to a chat by its id or handle, or to one that wrote lately by its name. */
export async function sendTo(chat: string, text: string): Promise<Message> {
  const chat_id = await idOf(chat)
  return onlyOnce(
    'It may be sent. Look in Telegram before sending it again.',
    client.call('sendMessage', { chat_id, text }),
  )
}

async function idOf(chat: string): Promise<number | string> {
  const given = chat.trim()
  if (/^-?\d+$/.test(given)) return Number(given)
  if (given.startsWith('@')) return given
  const messages = (await client.messages()).filter((one) => fits(one.chat, given))
  const chats = new Map(messages.map((one) => [one.chat.id, one.chat]))
  const [id, ...others] = chats.keys()
  if (id === undefined) {
    throw missing(`Your bot hasn’t heard from “${chat}”. They need to write to it first.`)
  }
  if (!others.length) return id
  // Anyone may write to a bot, under any name.
  const known = [...chats.values()].map((one) => `${one.id} (${chatName(one)})`)
  throw new TessaryError(`More than one chat is called “${chat}”.`, {
    fix: `Name it by its number: ${known.join(', ')}.`,
    status: 400,
  })
}
