import type { Engine } from '#packages/engine'
import type { ChatLoop } from '../turns/loop.ts'
import { orSoon } from '../turns/soon.ts'

/** How long a deleted chat can be brought back. */
export const UNDO_HOLD_MS = 60_000

type Needs = Pick<ChatLoop, 'chats' | 'remove' | 'stopTurn' | 'ended'>

/**
 * Hides a chat, and deletes it for good unless it is brought back in time. One that is deleted
 * again is held anew. What an engine leaves held, the next one deletes as it starts. Its turn ends
 * at once, since nobody could stop it any more.
 */
export function deleting(e: Engine, { chats, remove, stopTurn, ended }: Needs) {
  const timers = new Set<NodeJS.Timeout>()
  e.onClose(() => timers.forEach(clearTimeout))

  /** `by` is the run that deletes it, perhaps a call of the very chat. */
  return async (id: string, by: string) => {
    stopTurn(id, by)
    await orSoon(ended(id))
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
