import { notHereYet } from '../not-here-yet.ts'

/** By connector: the one account that the space’s sources of it are read through. */
export function heldFor(_space: string): Record<string, string> {
  return notHereYet('heldFor')
}
