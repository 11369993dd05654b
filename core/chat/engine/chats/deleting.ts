import type { Engine } from '#packages/engine'
import type { ChatLoop } from '../turns/loop.ts'

/** How long a deleted chat can be brought back. */
export const UNDO_HOLD_MS = 60_000

/**
 * Hides a chat, and deletes it for good unless it is brought back in time. One that is deleted
 * again is held anew. What an engine leaves held, the next one deletes as it starts.
 */
export function deleting(e: Engine, { chats, remove }: Pick<ChatLoop, 'chats' | 'remove'>) {
  const timers = new Set<NodeJS.Timeout>()
  e.onClose(() => timers.forEach(clearTimeout))

  return async (id: string) => {
    const gone = await chats.hide(id)
    const timer = setTimeout(() => {
      timers.delete(timer)
      const chat = chats.get(id)
      if (chat?.gone !== gone) return
      remove(chat).catch((error) => e.log(`chat: ${id} couldn’t be deleted`, error))
    }, UNDO_HOLD_MS)
    timers.add(timer.unref())
  }
}
