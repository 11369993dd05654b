import { KEEP } from './clip-diff.ts'
import { notHereYet } from './not-here-yet.ts'
import type { FileDiff } from './types.ts'

/** Reads an apply_patch envelope or a unified diff. */
export function patchDiffs(_text: string, _keep = KEEP): FileDiff[] {
  return notHereYet('patchDiffs')
}
