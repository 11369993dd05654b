import { notHereYet } from '../not-here-yet.ts'
import type { GraphReport } from '../run/types.ts'

export const DRY_LEAD = 'Ran it once, doing nothing until you approve it'

/** A check run in one sentence; `says` gives a function’s one line. */
export function checkLine(
  _report: GraphReport,
  _says: (name: string) => string | undefined,
): string {
  return notHereYet('checkLine')
}
