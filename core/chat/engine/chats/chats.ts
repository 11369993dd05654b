import type { ChatRecord as Entries } from '#packages/agent'
import type { Engine } from '#packages/engine'
import { chatViews } from '../view/views.ts'
import { chatRows } from './rows.ts'

/** The words and calls of every chat; a chat’s id is its session’s. */
export type ChatEntries = Entries

export type Chats = ReturnType<typeof chats>

/** The chats of one engine: through it every other part of Chat reads, writes and opens them. */
export function chats(e: Engine, record: ChatEntries) {
  const rows = chatRows(e, record)
  return { ...rows, ...chatViews(e, record, rows) }
}
