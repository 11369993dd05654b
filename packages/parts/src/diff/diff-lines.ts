import { count } from '#packages/contracts'
import type { DiffHunk } from '#packages/diffs'

export interface DiffLine {
  /** "gap" stands for equal lines that aren’t shown. */
  kind: 'same' | 'added' | 'removed' | 'gap'
  text: string
  /** In the new file, or in the old one when it was removed; absent when nobody told. */
  number?: number
}

/** The lines of hunks in reading order, with a line for each stretch between them. */
export function diffLines(hunks: readonly DiffHunk[]): DiffLine[] {
  const lines: DiffLine[] = []
  let next = 1
  for (const { a, b, lines: changed } of hunks) {
    const skipped = b - next
    if (b > 0 ? skipped > 0 : lines.length > 0) lines.push({ kind: 'gap', text: gapWords(skipped) })
    let [before, after] = [a, b]
    for (const line of changed) {
      const kind = line[0] === '+' ? 'added' : line[0] === '-' ? 'removed' : 'same'
      const number = kind === 'removed' ? before : after
      lines.push({ kind, text: line.slice(1), number: b > 0 ? number : undefined })
      if (kind !== 'added') before++
      if (kind !== 'removed') after++
    }
    next = after
  }
  return lines
}

function gapWords(lines: number): string {
  return lines > 0 ? count(lines, 'unchanged line') : 'Unchanged lines'
}
