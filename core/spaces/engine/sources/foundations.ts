import { notHereYet } from '../not-here-yet.ts'
import type { Foundations } from '../types.ts'

/** Holds nothing: made wherever it is needed. */
export function foundations(): Foundations {
  return notHereYet('foundations')
}
