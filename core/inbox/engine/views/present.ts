import { notHereYet } from '../not-here-yet.ts'
import type { FeedItem, InboxItem } from '../types.ts'

export function present(_item: InboxItem, _now?: number): FeedItem {
  return notHereYet('present')
}

/** The path of the sender’s picture. */
export function picOf(_item: InboxItem): string | undefined {
  return notHereYet('picOf')
}

export function openLabel(_item: InboxItem): string {
  return notHereYet('openLabel')
}
