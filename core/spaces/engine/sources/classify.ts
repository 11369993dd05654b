import { notHereYet } from '../not-here-yet.ts'
import type { ClassifiedSource, TypedSource } from '../types.ts'

/** Recognises what was typed; throws a 400 that says how to write it. */
export function classify(_typed: TypedSource): ClassifiedSource {
  return notHereYet('classify')
}
