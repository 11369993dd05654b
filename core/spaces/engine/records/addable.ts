import { notHereYet } from '../not-here-yet.ts'
import type { ClaimView } from '../types.ts'

/** What the space can still claim, newest first. */
export function addable(
  _space: string,
  _options?: { words?: string; limit?: number; only?: { app: string; kinds: string[] } },
): ClaimView[] {
  return notHereYet('addable')
}
