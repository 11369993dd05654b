import { notHereYet } from '../not-here-yet.ts'
import type { CodeSession, SessionItem, ThreadEntry } from '../types.ts'

/** A session’s thread as its screen draws it. */
export function itemsOf(_session: CodeSession, _entries?: readonly ThreadEntry[]): SessionItem[] {
  return notHereYet('itemsOf')
}
