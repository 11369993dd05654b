import type { FeatureState } from '../types/feature-state.ts'

/** Joins a handle by the link that one of its computers made. */
export async function pasteJoining(n: FeatureState, typed: string, text: string): Promise<void> {
  throw new Error(`not here yet: ${[n.started, typed, text]}`)
}
