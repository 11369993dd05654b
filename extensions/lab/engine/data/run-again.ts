import { notBuilt } from '../not-built.ts'
import type { RanAgain } from '../types/keep.ts'
import type { RunOptions } from '../types/runs.ts'

/** Runs the step again that made card `n`. */
export async function runAgain(
  experiment: string,
  n: number,
  options: Pick<RunOptions, 'onLine'> = {},
): Promise<RanAgain> {
  return notBuilt('a card’s step', experiment, n, options)
}
