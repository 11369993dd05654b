import type { LibraryModel } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'
import type { Badge, Views } from '../types.ts'

/** One for each connection that runs the model. */
export function badgesOf(_model: LibraryModel, _views: Views): Badge[] {
  return notHereYet('badgesOf')
}

/** Where a badge’s runs go, in words. */
export function howOf(_badge: Badge): string {
  return notHereYet('howOf')
}
