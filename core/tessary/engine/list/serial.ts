import type { FeatureState } from '../types/feature-state.ts'

/**
 * Runs a step once every operation on the device list that was asked for before has ended, and
 * gives its outcome. A step that waits for another one here waits for ever.
 */
export function serial<T>(n: FeatureState, step: () => Promise<T> | T): Promise<T> {
  const turn = n.chainOps.then(step, step)
  n.chainOps = turn.catch(() => {})
  return turn
}
