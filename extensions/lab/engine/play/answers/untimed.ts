import { notBuilt } from '../../not-built.ts'

/** The lines without those of the program’s timer, and the milliseconds that these tell. */
export function untimed(lines: string[]): { lines: string[]; ms: number | null } {
  return notBuilt('a timer’s lines', lines)
}
