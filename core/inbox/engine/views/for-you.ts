import type { Door } from '#packages/engine'
import { notHereYet } from '../not-here-yet.ts'
import type { InboxItem } from '../types.ts'

/** `same`: it was there already, unchanged. */
export function markForYou(
  _item: InboxItem,
  _by: string,
  _why?: string,
): { same: boolean; open: string } {
  return notHereYet('markForYou')
}

export function unmarkForYou(_items: InboxItem[]): void {
  notHereYet('unmarkForYou')
}

/** What an automation put there. */
export function forYouBy(_by: string): InboxItem[] {
  return notHereYet('forYouBy')
}

/** All in For You, the newest first. */
export function forYouWaiting(): InboxItem[] {
  return notHereYet('forYouWaiting')
}

export function forYouRoutes(_door: Door): void {
  notHereYet('forYouRoutes')
}

/** Moves the rows of For You’s old table, once. */
export function oldRowsOnce(_automationThere: (id: string) => boolean): void {
  notHereYet('oldRowsOnce')
}
