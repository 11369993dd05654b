import type { LibraryModel } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'
import type { Badge } from '../types.ts'

/** A model that the 3D app makes on this computer, without a provider. */
export function madeHere(_model: LibraryModel): boolean {
  return notHereYet('madeHere')
}

/** Its badge; undefined when this computer can’t. */
export function hereBadge(): Badge | undefined {
  return notHereYet('hereBadge')
}
