import { notBuilt } from '../state/not-built.ts'
import type { Bench } from '../types/bench.ts'

/** The Lab’s own Python, one for each engine. */
export function theBench(): Bench {
  return notBuilt('theBench')
}
