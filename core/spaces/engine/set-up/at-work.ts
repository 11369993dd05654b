import { notHereYet } from '../not-here-yet.ts'

/** The automation agent works on it. */
export function isAtWork(_automation: string): boolean {
  return notHereYet('isAtWork')
}
