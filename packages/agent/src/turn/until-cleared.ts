import type { ChatEntry, ChatRecord, NewChatEntry } from '../types.ts'

/**
 * A session’s record as the turn that works in it writes it. Whoever clears the session meanwhile
 * means it to stay so: what the turn still writes goes nowhere.
 */
export function untilCleared(record: ChatRecord, chat: string) {
  const started = record.sessions.get(chat)?.started
  const isCleared = () => record.sessions.get(chat)?.started !== started

  const add = (entry: NewChatEntry) =>
    isCleared() ? ({ id: '', at: 0, exchange: 0, ...entry } as ChatEntry) : record.add(entry)
  return { isCleared, record: { ...record, add: add as ChatRecord['add'] } }
}
