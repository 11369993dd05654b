import { notBuilt } from '../state/not-built.ts'
import type { LibraryItem } from '../types/item.ts'

/** An item in one line, for whoever can’t see it. */
export function lineOf(item: LibraryItem): string {
  return notBuilt('lineOf', item)
}
