import type { FeatureState } from '../types/feature-state.ts'

/** Opens a pairing for the new computer whose link was pasted here. */
export async function pastePairing(n: FeatureState, text: string): Promise<void> {
  throw new Error(`not here yet: ${[n.started, text]}`)
}
