import type { FeatureState } from '../types/feature-state.ts'

/** The key that this home’s backups are sealed with, made and kept when there is none. */
export async function ensureKey(_n: FeatureState): Promise<string> {
  throw new Error('not here yet')
}
