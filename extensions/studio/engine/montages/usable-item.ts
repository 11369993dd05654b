import { idOf } from '../library/item-of.ts'
import { library } from '../library/library.ts'
import type { LibraryItem } from '../types/item.ts'

/** The item that a montage can show: one in the Trash or without its file is as good as gone. */
export function usableItem(reference: string): LibraryItem | undefined {
  const item = library().get(idOf(reference))
  return item?.state === 'trash' || item?.state === 'missing' ? undefined : item
}
