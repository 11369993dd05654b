import { notBuilt } from '../../not-built.ts'
import type { Pen, Span } from '../../types/terminal.ts'

/** A row as the window gets it: one span for each run of letters in one pen, no blanks at its end. */
export function spansOf(runs: readonly { text: string; pen: Pen }[]): Span[] {
  return notBuilt('a row’s spans', runs)
}

/** A line’s words. */
export function textOf(line: readonly Span[]): string {
  return line.map(({ t }) => t).join('')
}
