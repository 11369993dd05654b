import type { FeatureState } from '../../types/feature-state.ts'
import type { Invite } from '../../types/friends.ts'

/** The invites that were given to somebody. */
export function invitesOf(_n: FeatureState): readonly Invite[] {
  throw new Error('not here yet')
}

export function writeInvites(_n: FeatureState, _invites: readonly Invite[]) {
  throw new Error('not here yet')
}
