import type { Table } from '#packages/store'
import type { ChatExchange } from '../turns/exchange.ts'

const KEPT_CHATS = 8

/**
 * The turns of the chats opened last, read once. The window opens a chat again with every few
 * words that stream in, and each turn’s row holds its whole trace. All changes must go through
 * the table given back.
 */
export function exchangeRows(table: Table<ChatExchange>) {
  const chats = new Map<string, Map<string, ChatExchange>>()

  const exchanges: Table<ChatExchange> = {
    ...table,
    put(row) {
      table.put(row)
      chats.get(row.chat)?.set(row.id, row)
      return row
    },
    del(id) {
      table.del(id)
      chats.clear()
    },
    run(text, ...params) {
      table.run(text, ...params)
      chats.clear()
    },
    clear() {
      table.clear()
      chats.clear()
    },
    batch(work) {
      try {
        table.batch(work)
      } catch (error) {
        // What was put is undone.
        chats.clear()
        throw error
      }
    },
  }

  return {
    exchanges,
    /** All of them, oldest first. The rows are shared. */
    of(chat: string): ChatExchange[] {
      // Without a limit the newest turns of a long chat would be missing.
      const rows =
        chats.get(chat) ?? new Map(table.all('chat = ?', [chat]).map((row) => [row.id, row]))
      chats.delete(chat)
      chats.set(chat, rows)
      const [oldest] = chats.keys()
      if (chats.size > KEPT_CHATS && oldest !== undefined) chats.delete(oldest)
      return [...rows.values()]
    },
  }
}
