import type { FunctionContext, FunctionResult } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'
import type { TextInput } from './text-input.ts'

/** One answer of a model, once the person has let it spend. */
export async function makeText(_input: TextInput, _ctx: FunctionContext): Promise<FunctionResult> {
  return notHereYet('makeText')
}
