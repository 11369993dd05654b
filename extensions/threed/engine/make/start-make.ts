import type { FunctionContext, FunctionResult } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'
import type { MakeInput } from '../types/make.ts'

/** Starts a make on Runware and answers at once; the make goes on in the background. */
export async function startMake(input: MakeInput, ctx: FunctionContext): Promise<FunctionResult> {
  return notBuilt('startMake', input, ctx)
}
