import { problemOf } from '#packages/contracts'
import type { Engine } from '../types/engine.ts'

/** How long until it is tried again. */
const AGAIN_MS = 5000

export type LateWrites = ReturnType<typeof lateWrites>

/**
 * What comes at the end of a chat’s turns: its answer, its cost, how it ended. What a full disk has
 * no room for waits, with all that comes after it, and is tried again until it stands. `app` is whose
 * chats they are.
 */
export function lateWrites(e: Engine, app: string, isClosed: () => boolean) {
  const waiting = new Map<string, (() => void)[]>()
  const atWork = new Set<string>()
  let isDue = false

  /** In their order. Answers whether nothing waits any more. */
  function flush(chat: string): boolean {
    const writes = waiting.get(chat)
    // A write may bring the next: whoever is at work here comes to it.
    if (!writes || atWork.has(chat)) return !writes
    atWork.add(chat)
    while (writes[0] && attempt(chat, writes[0])) writes.shift()
    atWork.delete(chat)
    if (writes.length === 0) waiting.delete(chat)
    else tryLater()
    return writes.length === 0
  }

  /** False when there is no room for it. What fails for another reason would fail again. */
  function attempt(chat: string, write: () => void) {
    try {
      if (!isClosed()) write()
      return true
    } catch (error) {
      if (isNoRoom(error)) return false
      const { line, detail } = problemOf(error)
      e.log(`${app}: what came to ${chat} wasn’t written: ${line}`, detail)
      return true
    }
  }

  function tryLater() {
    if (isDue) return
    isDue = true
    e.after(AGAIN_MS, `${app}: writing the ends of chats`, () => {
      isDue = false
      for (const chat of [...waiting.keys()]) flush(chat)
    })
  }

  return {
    flush,
    /** Now, or once there is room. */
    write(chat: string, write: () => void) {
      const writes = waiting.get(chat)
      if (writes) writes.push(write)
      else waiting.set(chat, [write])
      flush(chat)
    },
  }
}

/** Whatever the database refuses, it refuses for its disk: the program’s own statements are right. */
function isNoRoom(error: unknown): boolean {
  const { code, cause } = error instanceof Error ? (error as NodeJS.ErrnoException) : {}
  return (
    ['ERR_SQLITE_ERROR', 'ENOSPC', 'EDQUOT', 'EROFS'].includes(code ?? '') ||
    (cause !== undefined && isNoRoom(cause))
  )
}
