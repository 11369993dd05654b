import { toMillionth } from '../rules/to-millionth.ts'
import type { MakingRequest } from '../types/records.ts'

/**
 * What a request has cost, or may have, that ends without its result: what its answered calls cost,
 * and for each that is still out its share of the estimate. A job that the service took counts whole.
 * Undefined when nothing went out.
 */
export function chargeSoFar({
  ref,
  calls,
  estimate,
}: Pick<MakingRequest, 'ref' | 'calls' | 'estimate'>):
  | Pick<MakingRequest, 'cost' | 'costSource'>
  | undefined {
  if (ref) return { cost: estimate, costSource: 'estimate' }
  if (!calls || (calls.out === 0 && calls.cost === 0)) return undefined
  const share = (estimate ?? 0) / Math.max(1, calls.all)
  return {
    cost: toMillionth(calls.cost + calls.out * share),
    costSource: calls.out > 0 ? 'estimate' : 'inline',
  }
}
