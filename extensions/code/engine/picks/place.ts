import { notHereYet } from '../not-here-yet.ts'
import type { Place } from '../types.ts'

/** Where a session runs, from a caller’s words; undefined for another device. */
export function onOf(_words: string): Place | undefined {
  return notHereYet('onOf')
}
