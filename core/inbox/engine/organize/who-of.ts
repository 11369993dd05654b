import { notHereYet } from '../not-here-yet.ts'
import type { InboxItem } from '../types.ts'

export function whoOf(_item: InboxItem): string {
  return notHereYet('whoOf')
}
