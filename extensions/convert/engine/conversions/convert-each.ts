import type { FunctionContext, FunctionResult } from '#packages/contracts'
import { notBuilt } from '../state/not-built.ts'
import type { ConversionPlan } from '../types/conversion.ts'

/** Converts each file by itself, one after another; one that fails ends none of the others. */
export async function convertEach(
  ctx: FunctionContext,
  files: string[],
  planOf: (file: string) => ConversionPlan,
): Promise<FunctionResult> {
  return notBuilt('convertEach', ctx, files, planOf)
}
