import { toMillionth } from '../rules/to-millionth.ts'
import type { MakingRequest } from '../types/records.ts'

/** What a request has cost so far, as the window shows it. */
export function chargedFor({ status, cost, estimate }: MakingRequest): number {
  if (status === 'done') return toMillionth(cost ?? estimate ?? 0)
  return status === 'error' || status === 'canceled' ? toMillionth(cost ?? 0) : 0
}
