import { notHereYet } from '../not-here-yet.ts'
import type { InboxItem, ItemView } from '../types.ts'

/** Undefined for an item that isn’t kept, or the person’s own. Reads only. */
export function itemView(_id: string): ItemView | undefined {
  return notHereYet('itemView')
}

/** Only those not opened yet, in one go. */
export function markOpened(_items: InboxItem[]): void {
  notHereYet('markOpened')
}
