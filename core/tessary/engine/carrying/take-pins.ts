import type { FeatureState } from '../types/feature-state.ts'
import type { GoneFriend } from '../types/friends.ts'

/**
 * Takes in friends as another computer of the person’s holds them, and takes out whom it took out.
 * Gives whether that changed anything here, and how many of `pins` are friends both ways.
 */
export function takePins(
  _n: FeatureState,
  _pins: readonly unknown[],
  _gone: readonly GoneFriend[] = [],
): { changed: boolean; pinned: number } {
  throw new Error('not here yet')
}
