import type { FeatureState } from '../../types/feature-state.ts'

/** A chat as the window shows it. */
export function chatView(_n: FeatureState, _chat: string): Record<string, unknown> {
  throw new Error('not here yet')
}
