import { clipDiff, KEEP } from './clip-diff.ts'
import { hunksOf } from './hunks.ts'
import { isComparable } from './text-file.ts'
import type { DiffHunk, FileDiff } from './types.ts'

/** Null texts stand for no file; null is answered when nothing changed. */
export function fileDiff(
  path: string,
  before: string | null,
  after: string | null,
  keep = KEEP,
): FileDiff | null {
  if (before === after) return null
  const kind = before === null ? 'new' : after === null ? 'deleted' : 'changed'
  if (!isComparable(before ?? '') || !isComparable(after ?? '')) {
    return { path, kind, added: 0, removed: 0, hunks: [], large: true }
  }
  const hunks = hunksOf(linesOf(before), linesOf(after))
  return hunks.length ? clipDiff({ path, kind, ...countsOf(hunks), hunks }, keep) : null
}

export function countsOf(hunks: DiffHunk[]): Pick<FileDiff, 'added' | 'removed'> {
  const count = (mark: string) =>
    hunks.reduce((sum, { lines }) => sum + lines.filter((line) => line.startsWith(mark)).length, 0)
  return { added: count('+'), removed: count('-') }
}

/** However the lines end, and whether the last one does. */
function linesOf(text: string | null): string[] {
  if (!text) return []
  const lines = text.split(/\r?\n/)
  if (lines.at(-1) === '') lines.pop()
  return lines
}
