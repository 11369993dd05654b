import { notHereYet } from '../not-here-yet.ts'
import type { SpaceList, Suggestion } from '../types.ts'

/** A name that keeps coming up in the titles of the person’s things. */
export function suggested(): Suggestion | undefined {
  return notHereYet('suggested')
}

/** The same as lists show it. */
export function suggestion(): SpaceList['suggestion'] {
  return notHereYet('suggestion')
}

/** Never suggests the name again. */
export function dismiss(_name: string): void {
  notHereYet('dismiss')
}
