import type { InboxItem, ItemState } from '../types.ts'

/** It waits for the person. A snooze that has run out stays "snoozed" in the store. */
export function isOpen({ state, until }: { state: ItemState; until?: number | null }, now: number) {
  return state === 'new' || (state === 'snoozed' && (until ?? 0) <= now)
}

/** It belongs to the ranked feed. */
export function inFeed({ mine, kept, state }: InboxItem) {
  return !mine && kept && state !== 'not-important'
}

export function needsYou(item: InboxItem, now: number) {
  return inFeed(item) && isOpen(item, now)
}

/** As screens show it: one whose snooze has run out is new again. */
export function stateOf(item: InboxItem, now: number): ItemState {
  return isOpen(item, now) ? 'new' : item.state
}
