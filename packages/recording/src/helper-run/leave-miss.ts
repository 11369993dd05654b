import { join } from 'node:path'
import type { Difference, HelperRequest, PlayConfig } from '../types/index.ts'
import { writeWhole } from './write-whole.ts'

/** What a wrapper was asked, and the recording doesn’t hold: a file in `misses` of the state folder. */
export interface HelperMiss {
  request: HelperRequest
  /** The recorded request that is most alike. */
  nearest?: HelperRequest
  diff: Difference[]
  /** What was written to the helper, where that differed. */
  line?: { recorded: string; now: string }
}

/** The player reads them in the order of their names. */
export function leaveMiss({ state, helper }: PlayConfig, miss: HelperMiss): void {
  const name = `${Date.now()}-${process.pid}-${process.hrtime.bigint()}.json`
  writeWhole(join(state, 'misses', name), JSON.stringify({ helper, ...miss }), state)
}
