import { notHereYet } from '../not-here-yet.ts'
import type { OffersInWords } from '../types.ts'

export function offersInWords(_space?: string): OffersInWords {
  return notHereYet('offersInWords')
}
