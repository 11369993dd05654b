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
 * Writes what a job found out about its item and tells the window; answers the item. Jobs of one item
 * may overlap, so each writes its own fields alone, and one that was stopped writes nothing.
 */
export function saveFacts(context: JobContext, change: ItemChange): LibraryItem {
  context.signal.throwIfAborted()
  const { id } = itemOfJob(context)
  library().patch(id, change)
  changed('items', id)
  return itemOf(id)
}
