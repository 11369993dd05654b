import type { FeatureState } from '../types/feature-state.ts'

/** Shows a link of this new computer’s, to paste on a computer that holds the handle. */
export async function startJoining(n: FeatureState, typed: string): Promise<void> {
  throw new Error(`not here yet: ${[n.started, typed]}`)
}
