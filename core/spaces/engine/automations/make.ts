import type { SpaceAutomation } from '#packages/spaces'
import { notHereYet } from '../not-here-yet.ts'

/** A new automation without a program, with the session that its agent writes it in. */
export function make(
  _space: string,
  _options: { want?: string; title?: string; about?: string; session?: string },
): SpaceAutomation {
  return notHereYet('make')
}
