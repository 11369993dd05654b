import { perEngine } from '#packages/engine'
import { library } from '../library/library.ts'
import { nameOf } from '../library/name-of.ts'
import { filesInWork } from '../queue/queued.ts'
import type { LibraryItem } from '../types/item.ts'
import type { AddingView } from '../types/view.ts'
import { isReady } from './item-view.ts'

/** The items that are being added, until the last of them is read. */
const batch = perEngine(() => new Set<string>())

/** Counts items into what the window shows as being added. */
export function addingBatch(items: string[]) {
  for (const item of items) batch().add(item)
}

/** How far the files that were added are read; null when all are. */
export function addingNow(): AddingView | null {
  if (batch().size === 0) return null
  const items = [...batch()].flatMap((id) => library().get(id) ?? []).filter(({ state }) => !state)
  const current = items.find((item) => !isDone(item))
  // One whose thumbnail couldn’t be made is never done: nobody works on it any more.
  if (!current || filesInWork() === 0) {
    batch().clear()
    return null
  }
  const done = items.filter(isDone)
  return {
    done: done.length,
    total: items.length,
    bytes: bytesOf(done),
    totalBytes: bytesOf(items),
    current: nameOf(current),
  }
}

export function bytesOf(items: readonly LibraryItem[]): number {
  return items.reduce((sum, { bytes = 0 }) => sum + bytes, 0)
}

function isDone(item: LibraryItem): boolean {
  return isReady(item) || item.error !== undefined
}
