import type { FeatureState } from '../../types/feature-state.ts'
import type { Shoal } from '../../water/shoals.ts'

/** The groups that this person is in, as the water draws them: `shoalOf(shoalsOf(n))`. */
export function shoalsOf(_n: FeatureState): Shoal[] {
  throw new Error('not here yet')
}
