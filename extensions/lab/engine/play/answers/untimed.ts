import { notBuilt } from '../../not-built.ts'

/**
 * The lines without those of the program’s timer and empty ones at both ends, and the milliseconds that
 * the timer tells. `blanks` keeps the empty lines before the timer’s: psql prints rows of null so.
 */
export function untimed(
  lines: string[],
  options: { blanks?: boolean } = {},
): { lines: string[]; ms: number | null } {
  return notBuilt('a timer’s lines', lines, options)
}
