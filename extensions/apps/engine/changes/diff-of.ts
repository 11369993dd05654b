import { notBuilt } from '../not-built.ts'
import type { Change, Seen } from '../types/seen.ts'

/** What changed between two reads, each thing once; `n` is the turn’s number. */
export function diffOf(before: Seen | undefined, after: Seen, at: number, n: number): Change[] {
  return notBuilt('diffOf', before, after, at, n)
}
