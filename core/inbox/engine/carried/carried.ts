import type { ShownAttachment } from '#packages/engine'
import { notHereYet } from '../not-here-yet.ts'
import type { InboxItem } from '../types.ts'

/** What an item carries, as the window draws it; undefined for nothing. */
export function carriedOf(_item: InboxItem): ShownAttachment[] | undefined {
  return notHereYet('carriedOf')
}

export function wordless(_item: InboxItem): boolean {
  return notHereYet('wordless')
}

/** What it carries in words, for an item without others. */
export function carriedWords(_item: InboxItem): string {
  return notHereYet('carriedWords')
}
