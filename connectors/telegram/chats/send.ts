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
  const typed = chat.trim()
  if (/^-?\d+$/.test(typed)) return Number(typed)
  if (typed.startsWith('@')) return typed
  const messages = (await client.messages()).filter((one) => fits(one.chat, typed))
  const chats = new Map(messages.map((one) => [one.chat.id, one.chat]))
  const [id, ...others] = chats.keys()
  if (id === undefined) {
    throw missing(`Your bot hasn’t heard from “${chat}”. They need to write to it first.`)
  }
  if (!others.length) return id
  // Anyone may write to a bot, under any name.
  const choices = [...chats.values()].map((one) => `${one.id} (${chatName(one)})`)
  throw new TessaryError(`More than one chat is called “${chat}”.`, {
    fix: `Name it by its number: ${choices.join(', ')}.`,
    status: 400,
  })
}
