import { notHereYet } from '../not-here-yet.ts'
import type { ClassifiedSource } from '../types.ts'

/** Why a space can’t take it, in words. */
export function refusal(_source: ClassifiedSource): string | undefined {
  return notHereYet('refusal')
}
