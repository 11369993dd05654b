import type { FunctionContext, FunctionResult } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'
import type { AddInput } from '../types.ts'

/** Adds the one model meant, or says plainly why not. A pull needs the call that waits for it. */
export async function addThrough(
  _input: AddInput,
  _ctx?: FunctionContext,
): Promise<FunctionResult> {
  return notHereYet('addThrough')
}
