import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'

/** Says hello to a friend’s devices, once each time the link is up; to `only` that one if given. */
export function greetFriend(_n: FeatureState, _friend: Friend, _only?: string, _back = false) {
  throw new Error('not here yet')
}
