import { notBuilt } from '../state/not-built.ts'
import type { LibraryItem } from '../types/item.ts'

/** Keeps an item’s thing in step: other apps find what is in the Library, under its title. */
export function register(item: LibraryItem) {
  return notBuilt('register', item)
}
