import type { LibraryModel } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'
import type { UsedByRow } from '../types.ts'

/** The kinds of work that the model does by default. */
export function usedByOf(_model: LibraryModel): UsedByRow[] {
  return notHereYet('usedByOf')
}

/** What taking it out of the library would change. */
export function removingLine(_model: LibraryModel, _usedBy: readonly UsedByRow[]): string {
  return notHereYet('removingLine')
}
