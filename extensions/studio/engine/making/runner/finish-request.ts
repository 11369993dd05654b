import { notBuilt } from '../../state/not-built.ts'
import type { MakingRequest } from '../types/records.ts'
import type { RequestEnd } from '../types/run.ts'

/**
 * Ends the run of the call that sent the request, with what was made or why not. What it cost is on
 * the run already: that is written in one batch with the request’s own end.
 */
export async function finishRequest(request: MakingRequest, end: RequestEnd): Promise<void> {
  return notBuilt('making', request, end)
}
