import { isRecord, missing } from '#packages/contracts'
import { isPlot } from '../../ui/water/flat.ts'
import { nextPlot, plotBefore } from '../../ui/water/plots.ts'
import { setAsideFormer } from '../chats/kept/set-aside.ts'
import { log } from '../device/told.ts'
import { ownFile } from '../own-file.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Friend, FriendsFile, Invite } from '../types/friends.ts'
import { freePlot, onWater, plotsTaken } from '../water/islands.ts'
import { letGoEnds } from './answers/records.ts'
import { tidyFaces, withFace, withoutFace } from './faces.ts'
import { isFriend } from './friend-check.ts'
import { goneOf, notGone } from './gone.ts'
import { invitesOf } from './invites/records.ts'

/*
 * The people whose device lists are held here: the person’s friends, and members of groups who are
 * held on an admin’s word alone (`vouched`). At most one record a handle.
 */

/** Of each list that was read: every change writes a new one. Groups ask for many people at once. */
const byHandle = new WeakMap<readonly Friend[], Map<string, Friend>>()

/** A new friend comes first. */
export function friendsOf(n: FeatureState): readonly Friend[] {
  const { friends = [] } = friendsFile(n).read() ?? {}
  if (byHandle.has(friends) || friends.every((friend) => !onWater(friend) || isPlot(friend.plot)))
    return friends
  const placed = withPlots(friends)
  writeFriends(n, placed)
  log(n, 'the friends’ islands were given the places they stood on')
  return placed
}

export function writeFriends(n: FeatureState, friends: readonly Friend[]) {
  friendsFile(n).write({ friends })
  tidyFaces(n, friends)
}

/** Writes one record, in the place of the handle’s earlier one; an island gets a free plot. */
export function putFriend(n: FeatureState, friend: Friend) {
  const before = heldFriend(n, friend.handle)
  const isNew = before === undefined || before.vouched !== undefined
  if (isNew && friend.vouched === undefined) setAsideFormer(n, friend)
  putAll(n, [isBegunAgain(n, friend) ? { ...friend, renewed: n.sw.now() } : friend])
}

/** Whether a friendship takes the place of an ended or removed one. */
function isBegunAgain(n: FeatureState, friend: Friend): boolean {
  if (friend.vouched !== undefined || friend.state === 'ended') return false
  const before = heldFriend(n, friend.handle)
  if (before?.vouched === undefined && before?.state === 'ended') return true
  return (
    !before &&
    goneOf(n).some(({ handle, root }) => handle === friend.handle && root === friend.root)
  )
}

/** The same for several in one write. */
export function putAll(n: FeatureState, given: readonly Friend[]) {
  const invites = invitesOf(n)
  for (const friend of given) {
    if (friend.vouched !== undefined || friend.state === 'ended') continue
    notGone(n, friend)
    letGoEnds(n, friend.head.devices)
  }
  writeFriends(
    n,
    given.reduce((friends, friend) => withFriend(friends, friend, invites), friendsOf(n)),
  )
}

function withFriend(
  friends: readonly Friend[],
  friend: Friend,
  invites: readonly Invite[],
): readonly Friend[] {
  const others = friends.filter(({ handle }) => handle !== friend.handle)
  const stands = isPlot(friend.plot) && !plotsTaken(others).includes(friend.plot)
  const placed =
    onWater(friend) && !stands ? { ...friend, plot: freePlot(others, invites) } : friend
  const at = friends.findIndex(({ handle }) => handle === friend.handle)
  return at < 0 ? [placed, ...friends] : friends.with(at, placed)
}

export function heldFriend(n: FeatureState, handle: string): Friend | undefined {
  const friends = friendsOf(n)
  let friendByHandle = byHandle.get(friends)
  if (!friendByHandle) {
    friendByHandle = new Map(friends.map((friend) => [friend.handle, friend]))
    byHandle.set(friends, friendByHandle)
  }
  return friendByHandle.get(handle)
}

/** One of the person’s own friends; refused when there is none of that handle. */
export function friendOf(n: FeatureState, handle: string): Friend {
  const friend = heldFriend(n, handle)
  if (!friend || friend.vouched !== undefined) throw missing(`@${handle} isn’t among your friends.`)
  return friend
}

/** The person’s own friends, who hold them too. */
export function pinnedOf(n: FeatureState): Friend[] {
  return friendsOf(n).filter(({ state, vouched }) => state === 'pinned' && vouched === undefined)
}

/** All whose devices may send something here, members of groups too. */
export function heldOf(n: FeatureState): Friend[] {
  return friendsOf(n).filter(({ state }) => state !== 'ended')
}

/** Before plots were kept, the islands stood in the order of the file. */
function withPlots(friends: readonly Friend[]): Friend[] {
  const takenPlots = plotsTaken(friends)
  let k = 0
  return friends.map((friend) => {
    if (!onWater(friend)) return friend
    const before = plotBefore(k++)
    if (isPlot(friend.plot)) return friend
    const plot = takenPlots.includes(before) ? nextPlot(takenPlots) : before
    takenPlots.push(plot)
    return { ...friend, plot }
  })
}

function friendsFile(n: FeatureState) {
  return ownFile<FriendsFile>(
    n,
    'friends.json',
    (json) =>
      isRecord(json) && Array.isArray(json.friends)
        ? { friends: json.friends.filter(isFriend).map((friend) => withFace(n, friend)) }
        : undefined,
    ({ friends }) => ({ friends: friends.map((friend) => withoutFace(n, friend)) }),
  )
}
