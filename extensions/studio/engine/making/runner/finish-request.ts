import { notBuilt } from '../../state/not-built.ts'
import type { MakingRequest } from '../types/records.ts'
import type { RequestEnd } from '../types/run.ts'

/** Ends the run of the call that sent the request, with what was made, what it cost and why not. */
export async function finishRequest(request: MakingRequest, end: RequestEnd): Promise<void> {
  return notBuilt('making', request, end)
}
