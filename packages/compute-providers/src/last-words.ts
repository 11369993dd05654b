import { notBuilt } from './not-built.ts'
import type { RunResult } from './types.ts'

/** What a program said last: the end of each line on a failure. */
export function lastWords(result: RunResult): string {
  return notBuilt('lastWords', result)
}
