import { present } from '#packages/contracts'
import { memberOf } from '#packages/contracts/tessary-crypto.ts'
import { waitsFor } from '../chats/kept/kept-chats.ts'
import { groupsOf, headOfGroup } from '../groups/records.ts'
import { stateOf } from '../groups/state.ts'
import type { ViewFields } from '../types/areas.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { friendView, knockView } from '../view/friend-view.ts'
import { phoneFriends } from '../view/phone-friends.ts'
import { waitingOf } from '../water/islands.ts'
import { invitesOf } from './invites/records.ts'
import { profileView } from './knocks/profile.ts'
import { knocksOf } from './knocks/records.ts'
import { meOf } from './me.ts'
import { friendsOf } from './records.ts'
import { leftShown } from './upkeep/left.ts'

/** What the window shows of friends, invites and knocks. */
export function peopleView(n: FeatureState): ViewFields {
  leftShown(n)
  const together = togetherIn(n)
  const hasWaiting = (device: string) => waitsFor(n, device)
  return {
    friends: ownFriends(n).map((friend) =>
      friendView(n, friend, { held: hasWaiting, together: together(friend.handle) }),
    ),
    invites: invitesView(n),
    profile: profileView(n),
    knocks: knocksOf(n).map(knockView),
  }
}

/** The person’s friends for one of their phones. */
export async function friendsForPhone(n: FeatureState) {
  leftShown(n)
  const me = await meOf(n)
  const friends = ownFriends(n)
  return phoneFriends(n, { friends, invites: invitesOf(n), me, togetherOf: togetherIn(n) })
}

/** Without those who are held as members of groups alone. */
function ownFriends(n: FeatureState) {
  return friendsOf(n).filter(({ vouched }) => vouched === undefined)
}

function invitesView(n: FeatureState) {
  const invites = invitesOf(n)
  const waiting = waitingOf(friendsOf(n), invites)
  return invites
    .filter(({ state }) => state === 'open')
    .map(({ id, made, group, plot, by }) => ({
      id,
      made,
      ...present({ group, plot, next: waiting.get(id) }),
      by: by.filter(({ gone }) => !gone).map(({ handle, at }) => ({ handle, at })),
    }))
}

/** By handle: in how many groups somebody is together with this person. */
function togetherIn(n: FeatureState): (handle: string) => number {
  const heads = groupsOf(n).flatMap((group) =>
    stateOf(n, group) === 'in' ? (headOfGroup(group) ?? []) : [],
  )
  return (handle) => heads.filter((head) => memberOf(head, handle)).length
}
