import type { FeatureState } from '../../types/feature-state.ts'
import type { MemberAsk } from '../../types/friends.ts'

/** The members of groups whom this person asked to be friends, and who haven’t said yes. */
export function askedOf(_n: FeatureState): readonly MemberAsk[] {
  throw new Error('not here yet')
}

/** They are a friend now: no ask between them and this person waits any longer. */
export function memberSettled(_n: FeatureState, _handle: string) {
  throw new Error('not here yet')
}
