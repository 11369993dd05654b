import { notHereYet } from '../not-here-yet.ts'
import type { InboxItem } from '../types.ts'

/** The item in one line. */
export function titleOf(_item: InboxItem): string {
  return notHereYet('titleOf')
}
