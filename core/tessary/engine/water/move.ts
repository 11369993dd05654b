import type { FeatureState } from '../types/feature-state.ts'

/** Moves a friend’s island by hand. */
export function moveFriend(_n: FeatureState, _handle: string, _plot: unknown): void {
  throw new Error('not here yet')
}

/** Gives several friends their new plots, by handle. The caller tells the window. */
export function movePlots(_n: FeatureState, _moves: ReadonlyMap<string, number>): void {
  throw new Error('not here yet')
}
