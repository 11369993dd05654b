import type { FunctionContext, FunctionResult } from '#packages/contracts'
import { notBuilt } from '../../state/not-built.ts'
import type { MakingKind } from '../types/grid.ts'
import type { MakingInputFields } from '../types/options.ts'

/** What the four making functions do. Who didn’t press waits for the result, but never for a video. */
export async function runMaking(
  kind: MakingKind,
  input: MakingInputFields,
  ctx: FunctionContext,
): Promise<FunctionResult> {
  return notBuilt('making', kind, input, ctx)
}
