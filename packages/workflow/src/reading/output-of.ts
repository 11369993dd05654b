import type { ThingRef } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'
import type { RunOutput } from '../types.ts'

/** `more` is how many items the run already left out of a long list. */
export function outputOf(
  _data: unknown,
  _text?: string | null,
  _made?: readonly ThingRef[],
  _more?: number,
): RunOutput {
  return notHereYet('outputOf')
}
