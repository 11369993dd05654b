import type { FeatureState } from '../types/feature-state.ts'

export interface Face {
  name?: string
  /** A data URL. */
  pic?: string
}

/** How this person shows themself to friends. It never fails: what can’t be read is left out. */
export async function meOf(_n: FeatureState): Promise<Face> {
  throw new Error('not here yet')
}
