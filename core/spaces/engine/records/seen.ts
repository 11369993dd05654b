import { notHereYet } from '../not-here-yet.ts'

/** The person has the space open; false when there is none. */
export function markSeen(_space: string): boolean {
  return notHereYet('markSeen')
}
