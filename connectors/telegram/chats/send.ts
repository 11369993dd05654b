import { missing } from '#packages/contracts'
import { client } from '../client/index.ts'
import type { Message } from '../client/types.ts'
import { fits } from './names.ts'

/** Sends to a chat by its id or handle, or to one that wrote lately by its name. */
export async function sendTo(chat: string, text: string): Promise<Message> {
  return client.call('sendMessage', { chat_id: await idOf(chat), text })
}

async function idOf(chat: string): Promise<number | string> {
  const given = chat.trim()
  if (/^-?\d+$/.test(given)) return Number(given)
  if (given.startsWith('@')) return given
  const message = (await client.messages()).find((one) => fits(one.chat, given))
  if (message) return message.chat.id
  throw missing(`Your bot hasn’t heard from “${chat}”. They need to write to it first.`)
}
