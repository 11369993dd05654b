import type { FeatureState } from '../types/feature-state.ts'

/** The home has its handle: what else it asked the relay for no longer matters. */
export function forgetClaims(n: FeatureState) {
  throw new Error(`not here yet: ${n.started}`)
}
