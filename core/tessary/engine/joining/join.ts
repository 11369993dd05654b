import type { FeatureState } from '../types/feature-state.ts'

/** Claims a free handle for this home. */
export async function join(n: FeatureState, typed: string): Promise<void> {
  throw new Error(`not here yet: ${[n.started, typed]}`)
}
