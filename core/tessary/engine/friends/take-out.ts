import type { FeatureState } from '../types/feature-state.ts'
import type { Friend } from '../types/friends.ts'

/** Takes a friend out here, with their chat; the person’s other computers do the same. */
export function takeOut(_n: FeatureState, _friend: Friend, _word: 'undone' | 'removed') {
  throw new Error('not here yet')
}
