import { inTurn } from '#packages/contracts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'

const groupWork = perState(inTurn)

/**
 * Runs work that reads and writes groups’ files, one piece at a time in the order it came. Never
 * wait for it within such work: it would wait for itself.
 */
export function serially<T>(n: FeatureState, work: () => Promise<T> | T): Promise<T> {
  return groupWork(n)(async () => {
    n.closed.throwIfAborted()
    return work()
  })
}

/** Once all that came for groups is taken. */
export function groupsAreTaken(n: FeatureState): Promise<void> {
  return serially(n, () => {})
}
