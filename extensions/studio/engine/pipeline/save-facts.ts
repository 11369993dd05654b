import { itemOf } from '../library/item-of.ts'
import { library } from '../library/library.ts'
import { changed } from '../state/studio.ts'
import type { ItemChange, LibraryItem } from '../types/item.ts'
import type { JobContext } from '../types/job.ts'

/** The item that a job is for, as it is now. */
export function itemOfJob({ job }: JobContext): LibraryItem {
  return itemOf(job.item ?? '')
}

/**
 * Writes what a job found out about its item and tells the window; answers the item. `read` is the item
 * as it was when its file was read. Jobs of one item may overlap, so each writes its own fields alone,
 * and one that was stopped writes nothing.
 */
export function saveFacts(
  context: JobContext,
  read: LibraryItem,
  change: ItemChange,
): LibraryItem | undefined {
  if (!isStillOf(context, read)) return undefined
  library().patch(read.id, change)
  changed('items', read.id)
  return itemOf(read.id)
}

/**
 * Whether what a job read is still true of its item. An edit may have put another file in place since,
 * and whoever does that has all of it read again.
 */
export function isStillOf(context: JobContext, read: LibraryItem): boolean {
  context.signal.throwIfAborted()
  const { bytes, mtime } = itemOfJob(context)
  return bytes === read.bytes && (read.mtime === undefined || mtime === read.mtime)
}
