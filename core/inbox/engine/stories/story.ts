import { notHereYet } from '../not-here-yet.ts'
import type { InboxItem } from '../types.ts'

/** Undefined for a raised item and one without a conversation. */
export function storyKey(_item: InboxItem): string | undefined {
  return notHereYet('storyKey')
}

/** All of its conversation, the oldest first, the item among it. */
export function storyOf(_item: InboxItem): InboxItem[] {
  return notHereYet('storyOf')
}

/** What a list needs of a long conversation, without reading it whole. */
export function storyEnds(_item: InboxItem): StoryEnds {
  return notHereYet('storyEnds')
}

export interface StoryEnds {
  head: InboxItem
  newest: InboxItem
  count: number
}

/** The message just before it in its conversation. */
export function messageBefore(_item: InboxItem): InboxItem | undefined {
  return notHereYet('messageBefore')
}

/** The person hasn’t seen it, and it waits. */
export function isNew(_item: InboxItem, _now: number): boolean {
  return notHereYet('isNew')
}

/** What its connector calls such a conversation. */
export function storyWords(_item: InboxItem): string | undefined {
  return notHereYet('storyWords')
}
