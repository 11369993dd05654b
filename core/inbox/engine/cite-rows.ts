import { titleOf } from './items/title.ts'
import { whoOf } from './organize/who-of.ts'
import type { CiteRow } from './shared.ts'
import type { InboxItem } from './types.ts'

/** How a chat names the items, one row each. */
export function citeRows(items: InboxItem[]): CiteRow[] {
  return items.map((item) => ({
    id: item.id,
    who: whoOf(item),
    title: titleOf(item),
    open: `#/inbox/item/${encodeURIComponent(item.id)}`,
  }))
}
