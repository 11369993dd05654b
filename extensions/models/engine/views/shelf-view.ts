import { notHereYet } from '../not-here-yet.ts'
import type { MonthUse, ShelfCard } from '../types.ts'

export function shelfView(_month?: MonthUse): ShelfCard[] {
  return notHereYet('shelfView')
}
