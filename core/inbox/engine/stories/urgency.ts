import { notHereYet } from '../not-here-yet.ts'
import type { InboxItem, Urgency } from '../types.ts'

export function urgencyOf(_item: InboxItem): Urgency {
  return notHereYet('urgencyOf')
}
