import { type FunctionContext, missing, type Settlement, TessaryError } from '#packages/contracts'
import { onlyOnce } from '#packages/engine'
import { client } from '../client/index.ts'
import type { Chat, Message } from '../client/types.ts'
import { chatName, fits, fullName } from './names.ts'

interface Receiver {
  id: number | string
  /** Its name with its handle or number, which nobody else can take. */
  words: string
}

/** Where the question before a call said it goes: by the answer, others may have the name. */
const askedReceivers = new WeakMap<FunctionContext, Receiver>()

/** Sends to a chat by its id or handle, or to one that wrote lately by its name. */
export async function sendTo(chat: string, text: string, call?: FunctionContext): Promise<Message> {
  const { id } = (call && askedReceivers.get(call)) ?? (await receiverCalled(chat))
  return onlyOnce(
    'It may be sent. Look in Telegram before sending it again.',
    client.call('sendMessage', { chat_id: id, text }),
  )
}

/** Where it really goes, for the question before it is sent. */
export async function whereItGoes(chat: string, call: FunctionContext): Promise<Settlement> {
  const receiver = await receiverCalled(chat)
  askedReceivers.set(call, receiver)
  return { to: receiver.words, key: String(receiver.id), as: 'as your bot' }
}

async function receiverCalled(chat: string): Promise<Receiver> {
  const typed = chat.trim()
  const isHandle = typed.startsWith('@')
  if (isHandle || /^-?\d+$/.test(typed)) {
    // It can be sent to as it is; what wrote lately only tells whose it is.
    const messages = await client.messages().catch(() => [])
    const same = messages.find((one) => isCalledExactly(one.chat, typed))
    return same ? receiverOf(same.chat) : { id: isHandle ? typed : Number(typed), words: typed }
  }

  const messages = (await client.messages()).filter((one) => fits(one.chat, typed))
  const chats = [...new Map(messages.map((one) => [one.chat.id, one.chat])).values()]
  const [first, ...others] = chats
  if (!first) {
    throw missing(`Your bot hasn’t heard from “${chat}”. They need to write to it first.`)
  }
  if (!others.length) return receiverOf(first)
  // Anyone may write to a bot, under any name.
  const choices = chats.map((one) => `${one.id} (${chatName(one)})`)
  throw new TessaryError(`More than one chat is called “${chat}”.`, {
    fix: `Name it by its number: ${choices.join(', ')}.`,
    status: 400,
  })
}

function isCalledExactly({ id, username }: Chat, typed: string) {
  return String(id) === typed || `@${username}`.toLowerCase() === typed.toLowerCase()
}

function receiverOf(chat: Chat): Receiver {
  const { id, username, title } = chat
  const name = title || fullName(chat)
  const exact = username ? `@${username}` : String(id)
  return { id, words: name ? `${name} (${exact})` : exact }
}
