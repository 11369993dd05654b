import { isPlot } from '../../../ui/water/flat.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Invite } from '../../types/friends.ts'
import { landingOf, onWater, plotsTaken, spotOf, waitingOf } from '../../water/islands.ts'
import { invitesOf } from '../invites/records.ts'
import { friendsOf } from '../records.ts'

/** Where the island of somebody who accepts that invite comes. */
export function landingFor(n: FeatureState, invite: Invite, handle: string): number {
  const friends = friendsOf(n)
  const record = friends.find((friend) => friend.handle === handle)
  if (record && onWater(record) && isPlot(record.plot)) return record.plot
  const waiting = waitingOf(friends, invitesOf(n))
  const takenPlots = [...plotsTaken(friends, handle), ...waiting.values()]
  return waiting.get(invite.id) ?? landingOf(takenPlots, spotOf(invite, friends))
}
