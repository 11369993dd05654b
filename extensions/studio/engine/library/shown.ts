import type { LibraryItem } from '../types/item.ts'

/** Whether the grid shows an item, and with it the search, the feed and what looks alike. */
export function shown({ state, hidden, kind }: LibraryItem): boolean {
  return !state && !hidden && kind !== 'dataset'
}
