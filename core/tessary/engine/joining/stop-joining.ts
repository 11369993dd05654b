import type { FeatureState } from '../types/feature-state.ts'

/** Ends the joining, at the relay too. */
export async function stopJoining(n: FeatureState): Promise<void> {
  throw new Error(`not here yet: ${n.started}`)
}
