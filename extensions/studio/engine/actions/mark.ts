import { notBuilt } from '../state/not-built.ts'
import type { LibraryItem } from '../types/item.ts'

export interface Marks {
  heart?: boolean
  fav?: boolean
  /** Onto the Stash, or back from it. */
  stash?: boolean
  shelf?: string
}

/** Answers how many of the ids named an item. */
export function mark(items: string[], marks: Marks): number {
  return notBuilt('mark', items, marks)
}

/** Gives an item another title; its file keeps its name. */
export function rename(item: string, name: string): LibraryItem {
  return notBuilt('rename', item, name)
}
