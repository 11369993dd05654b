import type { FeatureState } from '../types/feature-state.ts'

/** Saves what a phone attached to a turn, and gives the paths in its order. */
export async function takeAttachments(
  _n: FeatureState,
  _thread: string,
  _attachments: unknown,
): Promise<string[]> {
  throw new Error('not here yet')
}
