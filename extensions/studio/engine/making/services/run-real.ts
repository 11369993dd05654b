import { notBuilt } from '../../state/not-built.ts'
import type { MakingRunContext, ProviderResult } from '../types/run.ts'

/** Runs a request on its service. What it throws may carry a `failure`. */
export async function runReal(ctx: MakingRunContext): Promise<ProviderResult> {
  return notBuilt('services', ctx)
}
