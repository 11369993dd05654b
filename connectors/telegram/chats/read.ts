import { present } from '#packages/contracts'
import { client } from '../client/index.ts'
import type { Message, Person } from '../client/types.ts'
import { chatName, fits, fullName } from './names.ts'

interface Wanted {
  chat?: string
  /** In milliseconds; a message of that very time counts. */
  since?: number
  from?: string
}

/** The messages to the bot, from one chat or person when one is named. */
export async function readMessages({ chat, since = 0, from }: Wanted) {
  const messages = await client.messages()
  return messages
    .filter(
      (message) =>
        (!chat || fits(message.chat, chat)) &&
        message.date * 1000 >= since &&
        (!from || isBy(message, from)),
    )
    .map((message) =>
      present({
        chat: chatName(message.chat),
        chatId: message.chat.id,
        who: message.from && whoOf(message.from),
        text: message.text || message.caption || '',
        at: message.date * 1000,
      }),
    )
}

function whoOf(person: Person): string {
  return person.username ? `@${person.username}` : fullName(person)
}

function isBy({ from }: Message, who: string): boolean {
  if (!from) return false
  const names = [from.username, fullName(from)].join(' ').toLowerCase()
  const words = who.toLowerCase().replace(/^@/, '').split(/\s+/)
  return words.every((word) => names.includes(word))
}
