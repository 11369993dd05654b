import { library } from '../library/library.ts'
import type { LibraryItem } from '../types/item.ts'

/**
 * When an item was taken, by its file’s date. A clip was when its source was, plus its start. An
 * edit may leave the date out of the file: then it stays as it was.
 */
export function takenFor(item: LibraryItem, date: number | null): number | null {
  const { kind, source, parent, clip } = item
  if (kind === 'sound' || source === 'montage') return null
  const sourceTaken = parent === undefined ? undefined : library().get(parent)?.takenAt
  return sourceTaken
    ? sourceTaken + Math.round((clip?.start ?? 0) * 1000)
    : (date ?? item.takenAt ?? null)
}
