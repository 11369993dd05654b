import { notHereYet } from './not-here-yet.ts'
import type { FileDiff } from './types.ts'

/** The lines of hunks that a kept diff has at most. */
export const KEEP = 400
/** The characters that are kept of one line. */
export const LINE = 400

export function clipDiff(_diff: FileDiff, _keep = KEEP): FileDiff {
  return notHereYet('clipDiff')
}
