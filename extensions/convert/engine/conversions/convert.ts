import type { FunctionContext, FunctionResult } from '#packages/contracts'
import { notBuilt } from '../state/not-built.ts'
import type { ConversionPlan } from '../types/conversion.ts'

/** Makes one result and puts it in its place. Throws when it fails, and `Stopped` after a stop. */
export async function convert(ctx: FunctionContext, plan: ConversionPlan): Promise<FunctionResult> {
  return notBuilt('convert', ctx, plan)
}
