import { notBuilt } from '../state/not-built.ts'
import type { ItemSource, LibraryItem } from '../types/item.ts'
import type { ItemView } from '../types/view.ts'

/** What the views of one answer share. */
export interface ViewContext {
  /** By item: its open group of duplicates. */
  duplicates: Map<string, { group: string; size: number; best: boolean }>
  /** By item: how many montages use it. */
  montages: Map<string, number>
}

export function viewContext(): ViewContext {
  return notBuilt('viewContext')
}

export function itemView(item: LibraryItem, context = viewContext()): ItemView {
  return notBuilt('itemView', item, context)
}

/** How an item came, as people tell them apart. */
export function sourceOf({ from, source = 'original' }: LibraryItem): ItemSource {
  return from?.app === 'downloads' ? 'downloaded' : source
}
