import type { LibraryModel } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'
import type { LibraryPlace, Views } from '../types.ts'

export function placesOf(_views: Views, _models: readonly LibraryModel[]): LibraryPlace[] {
  return notHereYet('placesOf')
}
