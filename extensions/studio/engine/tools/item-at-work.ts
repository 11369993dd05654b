import { library } from '../library/library.ts'
import { factsIn } from '../pipeline/read-facts.ts'
import type { LibraryItem } from '../types/item.ts'
import type { JobContext } from '../types/job.ts'

/**
 * The item that a job works on, with what its file says now: the job before may have replaced it.
 * Fails when the item has gone.
 */
export async function itemAtWork(job: JobContext, what: 'item' | 'video'): Promise<LibraryItem> {
  const item = library().get(job.job.item ?? '')
  if (!item || item.state === 'trash') throw new Error(`the ${what} is no longer in the Library`)
  return item.probed ? item : { ...item, ...(await factsIn(item, job)), probed: true }
}
