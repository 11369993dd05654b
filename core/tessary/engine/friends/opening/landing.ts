import type { FeatureState } from '../../types/feature-state.ts'
import type { Invite } from '../../types/friends.ts'
import { isPlot } from '../../water/flat.ts'
import { landingOf, onWater, plotsTaken, spotOf, waitingOf } from '../../water/islands.ts'
import { invitesOf } from '../invites/records.ts'
import { friendsOf } from '../records.ts'

/** Where the island of somebody who accepts that invite comes. */
export function landingFor(n: FeatureState, invite: Invite, handle: string): number {
  const friends = friendsOf(n)
  const held = friends.find((friend) => friend.handle === handle)
  if (held && onWater(held) && isPlot(held.plot)) return held.plot
  const waiting = waitingOf(friends, invitesOf(n))
  const taken = [...plotsTaken(friends, handle), ...waiting.values()]
  return waiting.get(invite.id) ?? landingOf(taken, spotOf(invite, friends))
}
