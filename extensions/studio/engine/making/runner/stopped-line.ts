import { KIND_NOUNS } from '../rules/kind-words.ts'
import { partOf } from '../rules/parts.ts'
import type { MakingRequest } from '../types/records.ts'

/** What the person reads of a request that was stopped. */
export function stoppedLine({ part, params, costSource }: MakingRequest): string {
  // What was sent may have no known cost.
  if (!costSource) return 'Stopped before it was sent: nothing charged.'
  const kind = partOf(part)?.kind ?? 'image'
  return kind === 'image' && (params.count ?? 1) > 1
    ? 'Stopped. The pictures were already sent, so they may still be charged.'
    : `Stopped. The ${KIND_NOUNS[kind]} was already sent, so it may still be charged.`
}
