import { KEEP } from './clip-diff.ts'
import { notHereYet } from './not-here-yet.ts'
import type { FileDiff } from './types.ts'

/** Null texts stand for no file; null is answered when nothing changed. */
export function fileDiff(
  _path: string,
  _before: string | null,
  _after: string | null,
  _keep = KEEP,
): FileDiff | null {
  return notHereYet('fileDiff')
}
