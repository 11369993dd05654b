import { absOf } from '../state/paths.ts'
import type { LibraryItem } from '../types/item.ts'

/** Where an item’s file lies now, in the Trash too. */
export function fileOf({ state, trashPath, path }: LibraryItem): string {
  return absOf(state === 'trash' && trashPath ? trashPath : path)
}
