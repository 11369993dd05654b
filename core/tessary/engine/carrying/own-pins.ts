import { friendsOf } from '../friends/records.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Friend } from '../types/friends.ts'

/**
 * The person’s own friends, as their other computers get them: ended ones too, but without an
 * acceptance that only this computer sends.
 */
export function pinsOf(n: FeatureState): Friend[] {
  return friendsOf(n)
    .filter(({ vouched }) => vouched === undefined)
    .map(({ out: _, ...friend }) => friend)
}
