import { notHereYet } from '../not-here-yet.ts'
import type { MonthUse } from '../types.ts'

/** This month’s runs, summed in the database. */
export function monthOf(): MonthUse {
  return notHereYet('monthOf')
}
