import { notBuilt } from '../../not-built.ts'
import type { Token } from '../../types/terminal.ts'

/** Cuts a program’s output into tokens; an unfinished sequence waits for the next chunk. */
export class Tokens {
  /** What the last feed cut: what was held back before, then the chunk. */
  src = ''
  /** Where each of its tokens begins in `src`. */
  starts: number[] = []
  /** How much of `src` was cut. */
  used = 0

  feed(chunk: string): Token[] {
    return notBuilt('the tokens of a terminal’s output', chunk)
  }
}
