import { notBuilt } from '../not-built.ts'
import type { Mask } from '../types/index.ts'

/** Swaps a streamed answer line by line, also a value that the world wrote in several pieces. */
export class StreamSwap {
  constructor(mask: Mask) {
    notBuilt('StreamSwap', mask)
  }

  /** A line without its break. Answers what may go on, which may be nothing yet. */
  push(line: string, broken: boolean): string {
    return notBuilt('StreamSwap.push', line, broken)
  }

  /** All that is still held back. */
  end(): string {
    return notBuilt('StreamSwap.end')
  }
}
