import type { LibraryModel } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'
import type { MonthUse } from '../types.ts'

/** The model of each section that ran most this month, by library id. */
export function mostUsed(_models: readonly LibraryModel[], _month: MonthUse): string[] {
  return notHereYet('mostUsed')
}
