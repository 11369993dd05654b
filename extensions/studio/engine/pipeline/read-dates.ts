import { fileOf } from '../library/file-of.ts'
import { library } from '../library/library.ts'
import { readTaken } from '../reading/taken.ts'
import { changed } from '../state/studio.ts'
import type { LibraryItem } from '../types/item.ts'
import type { JobContext } from '../types/job.ts'
import { takenFor } from './taken-for.ts'

/** Whether an item was read in before anybody looked for its date. */
export function isUndated({ probed, dated, state }: LibraryItem): boolean {
  return Boolean(probed) && !dated && !state
}

/** Finds out when such items were taken. Sources go first, since their clips’ dates rest on them. */
export async function readDates(context: JobContext) {
  const undated = library().list().filter(isUndated)
  const sources = undated.filter(({ parent }) => !parent)
  const inOrder = [...sources, ...undated.filter(({ parent }) => parent)]
  for (const [index, { id }] of inOrder.entries()) {
    const item = library().get(id)
    if (item && isUndated(item)) {
      const date = await dateIn(item, context)
      context.signal.throwIfAborted()
      library().patch(id, { takenAt: takenFor(item, date), dated: true })
    }
    context.progress((index + 1) / inOrder.length)
  }
  changed('items')
}

function dateIn(item: LibraryItem, context: JobContext): Promise<number | null> | null {
  const { kind, source } = item
  const hasDate = (kind === 'image' || kind === 'video') && source !== 'montage'
  return hasDate ? readTaken(fileOf(item), kind, context) : null
}
