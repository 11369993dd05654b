import type { FunctionContext } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'
import type { TextInput } from './text-input.ts'

/** Passes, or throws the refusal; asks the person first where it must. The estimate is in dollars. */
export async function mayRun(
  _input: TextInput,
  _ctx: FunctionContext,
  _estimate?: number,
): Promise<void> {
  notHereYet('mayRun')
}

/** In US dollars; undefined when it can’t be told. */
export async function estimateOf(_input: TextInput): Promise<number | undefined> {
  return notHereYet('estimateOf')
}
