import { notHereYet } from '../not-here-yet.ts'
import type { InboxItem, ReaderItem } from '../types.ts'

/** A new item from a reader’s message, stamped with its service and account. */
export function rowOf(
  _message: ReaderItem & { service: string },
  _seen: number,
  _me: Identity,
): InboxItem {
  return notHereYet('rowOf')
}

/** Whether the words name the person. */
export function mentions(_text: string, _me: Identity): boolean {
  return notHereYet('mentions')
}

/** The person as messages name them. */
export interface Identity {
  name?: string
  handles?: string[]
}

export function identity(): Identity {
  return notHereYet('identity')
}
