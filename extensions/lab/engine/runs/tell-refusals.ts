import { reachOf } from '../fence/reach.ts'
import { NO_REACH, netFailed, PLACE_ONLY, writeRefused } from '../fence/refusals.ts'
import type { CountedRun } from '../types/runs.ts'

/** Tells a run that failed why the wall refused what it tried, where the end of its output shows it. */
export function tellRefusals(run: CountedRun, out: string) {
  const { refused = [] } = run.record().reached ?? {}
  // Of a site that was refused it has heard already.
  if (refused.length === 0 && netFailed(out)) run.line(NO_REACH, true)
  if (reachOf(run.pile) === 'place' && writeRefused(out)) run.line(PLACE_ONLY, true)
}
