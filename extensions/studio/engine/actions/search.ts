import { notBuilt } from '../state/not-built.ts'
import type { ItemKind, ItemSource, LibraryItem } from '../types/item.ts'

export interface LibraryFilter {
  words?: string
  kind?: ItemKind
  /** Only what was kept of making. */
  kept?: boolean
  since?: number
  source?: ItemSource
}

/** The latest added first. */
export function search(filter: LibraryFilter): LibraryItem[] {
  return notBuilt('search', filter)
}
