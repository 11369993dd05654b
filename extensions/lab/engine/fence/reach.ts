import { notBuilt } from '../state/not-built.ts'
import type { Reach } from '../types/bench.ts'

/** Undefined while the person wasn’t asked, or said no. */
export function reachOf(pile: string): Reach | undefined {
  return notBuilt('reachOf', pile)
}

export function setReach(pile: string, reach: Reach) {
  return notBuilt('setReach', pile, reach)
}
