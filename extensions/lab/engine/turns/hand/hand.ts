import { notBuilt } from '../../not-built.ts'
import type { RunBy } from '../../types/runs.ts'
import type { Hand } from '../../types/turns.ts'

/** Has a coding helper’s `python` run on the bench; `by` is asked at each run. */
export async function openHand(experiment: string, pile: string, by: () => RunBy): Promise<Hand> {
  return notBuilt('a helper’s Python', experiment, pile, by)
}
