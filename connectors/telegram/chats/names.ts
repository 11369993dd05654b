import type { Chat, Person } from '../client/types.ts'

export function fullName({ first_name, last_name }: Person): string {
  return [first_name, last_name].filter(Boolean).join(' ')
}

export function chatName(chat: Chat): string {
  const { title, username, id } = chat
  return title || (username && `@${username}`) || fullName(chat) || String(id)
}

/** Whether the words name the chat: by its id, title, handle or person. */
export function fits(chat: Chat, words: string): boolean {
  const lower = words.trim().replace(/^@/, '').toLowerCase()
  return [String(chat.id), chat.username, chat.title, fullName(chat)].some(
    (name) => name && name.toLowerCase() === lower,
  )
}
