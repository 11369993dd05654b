import type { Explanation } from '#packages/contracts'
import { notBuilt } from '../../state/not-built.ts'
import type { MakingRequest } from '../types/records.ts'

/** Why a request failed, in words. */
export function whyOf(request: MakingRequest): Explanation {
  return notBuilt('explaining failures', request)
}

/** What of a batch didn’t come and why; "" when all came. */
export function missedLine(request: MakingRequest, outputs: number): string {
  return request.missed ? notBuilt('explaining failures', request, outputs) : ''
}
