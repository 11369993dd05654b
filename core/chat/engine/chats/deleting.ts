import { perEngine } from '#packages/engine'
import { UNDO_HOLD_MS } from '../shared.ts'
import type { ChatApp } from '../types.ts'

const timers = perEngine((e) => {
  const all = new Set<NodeJS.Timeout>()
  e.onClose(() => all.forEach(clearTimeout))
  return all
})

/**
 * Hides a chat, and deletes it for good unless it is brought back in time. One that is deleted
 * again is held anew. What an engine leaves held, the next one deletes as it starts.
 */
export function deleteWithUndo({ e, loop }: ChatApp, id: string) {
  const { chats, remove } = loop
  const gone = e.store.now()
  chats.update(id, { gone })
  const all = timers()
  const timer = setTimeout(() => {
    all.delete(timer)
    const chat = chats.get(id)
    if (chat?.gone !== gone) return
    remove(chat).catch((error) => e.log(`chat: ${id} couldn’t be deleted`, error))
  }, UNDO_HOLD_MS)
  all.add(timer.unref())
}
