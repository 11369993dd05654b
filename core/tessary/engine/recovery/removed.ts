import type { FeatureState } from '../types/feature-state.ts'

/** Who took this device off its person’s list, and by which link. */
export interface Removed {
  by: string
  v: number
}

/** Undefined while this device is on its list, or has none. */
export function removedFrom(_n: FeatureState): Removed | undefined {
  throw new Error('not here yet')
}
