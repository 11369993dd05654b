import { notBuilt } from '../../state/not-built.ts'
import type { MakingRunContext, ProviderResult } from '../types/run.ts'

/** Makes the results on this computer, the same each time for a request, and "charges" the estimate. */
export async function runMock(ctx: MakingRunContext): Promise<ProviderResult> {
  return notBuilt('the mock', ctx)
}
