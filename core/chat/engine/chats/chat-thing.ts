import type { NewThing } from '#packages/contracts'
import type { ChatRecord } from './rows.ts'

/** The thing as which other apps list, use and delete a chat. */
export function chatThing({ id, title }: Pick<ChatRecord, 'id' | 'title'>): NewThing {
  return { id: `${PREFIX}${id}`, app: 'chat', kind: 'chat', title, open: `#/chat/${id}` }
}

/** The chat that a thing stands for. */
export function chatOfThing(thing: string): string {
  return thing.startsWith(PREFIX) ? thing.slice(PREFIX.length) : thing
}

const PREFIX = 'chat:'
