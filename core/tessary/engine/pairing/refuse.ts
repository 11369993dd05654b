import type { FeatureState } from '../types/feature-state.ts'

/** Ends the pairing from here. */
export async function refuse(n: FeatureState): Promise<void> {
  throw new Error(`not here yet: ${n.started}`)
}
