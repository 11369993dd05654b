import { notHereYet } from './not-here-yet.ts'
import type { CiteRow } from './shared.ts'
import type { InboxItem } from './types.ts'

/** How a chat names the items, one row each. */
export function citeRows(_items: InboxItem[]): CiteRow[] {
  return notHereYet('citeRows')
}
