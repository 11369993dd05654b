import type { FeatureState } from '../types/feature-state.ts'

/** This device leaves: from now on no backup is made, and its key isn’t handed on. */
export function holdBackups(_n: FeatureState) {
  throw new Error('not here yet')
}
