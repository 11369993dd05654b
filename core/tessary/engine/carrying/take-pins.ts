import { isDeepStrictEqual } from 'node:util'
import { present } from '#packages/contracts'
import { log } from '../device/told.ts'
import { isFriend } from '../friends/friend-check.ts'
import { goneOf } from '../friends/gone.ts'
import { memberSettled } from '../friends/members/records.ts'
import { heldFriend, putAll } from '../friends/records.ts'
import { takeOut } from '../friends/take-out.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Friend, GoneFriend } from '../types/friends.ts'

/**
 * Takes in friends as another computer of the person’s holds them, and takes out whom it took out.
 * Gives whether that changed anything here, and how many of `pins` are friends both ways.
 */
export function takePins(
  n: FeatureState,
  pins: readonly unknown[],
  gone: readonly GoneFriend[] = [],
): { changed: boolean; pinned: number } {
  const out = gone.filter((entry) => takeOutHere(n, entry))
  const friends = pins.filter(isFriend).filter(({ vouched }) => vouched === undefined)
  const changedFriends = friends.flatMap((pin) => takenFrom(n, pin) ?? [])
  if (changedFriends.length > 0) {
    const members = changedFriends.filter(
      ({ handle }) => heldFriend(n, handle)?.vouched !== undefined,
    )
    // A new friend comes first: the last one that is put is the newest.
    putAll(n, changedFriends.toReversed())
    for (const { handle, state } of members) if (state === 'pinned') memberSettled(n, handle)
  }
  return {
    changed: out.length + changedFriends.length > 0,
    pinned: friends.filter(({ state }) => state === 'pinned').length,
  }
}

function takeOutHere(n: FeatureState, { handle, root, at }: GoneFriend): boolean {
  const friend = heldFriend(n, handle)
  if (!friend || friend.vouched !== undefined) return false
  // Whoever was made a friend again since stays.
  if (friend.root !== root || friend.since > at) return false
  takeOut(n, friend, 'removed', at)
  log(n, 'a friend taken out on another computer of yours was taken out here')
  return true
}

/** The record that a pin makes of the one held here; undefined when it changes nothing. */
function takenFrom(n: FeatureState, { out: _, ...pin }: Friend): Friend | undefined {
  const { handle, root, since } = pin
  const isGone = goneOf(n).some(
    (gone) => gone.handle === handle && gone.root === root && gone.at >= since,
  )
  const record = heldFriend(n, handle)
  if (isGone || (record && record.root !== root)) return undefined

  if (!record || record.vouched !== undefined) {
    // What their list and handle look like is for each computer to see itself.
    const { like, fork, ...friend } = pin
    return friend
  }
  const next = mergeFriend(record, pin)
  return isDeepStrictEqual(next, record) ? undefined : next
}

/** What is held of a friend, with what another computer knows beyond that. */
export function mergeFriend(held: Friend, pin: Friend): Friend {
  const both = present({
    ...held,
    head: pin.head.seq > held.head.seq ? pin.head : held.head,
    name: held.name ?? pin.name,
    pic: held.pic ?? pin.pic,
    into: held.into ?? pin.into,
    devices: mergedFields(held.devices, pin.devices),
    compare: mergedFields(held.compare, pin.compare),
  })
  // The other computer had the answer to what this one still sends.
  const isAnswered = pin.state === 'pinned' || (pin.state === 'ended' && pin.ended !== undefined)
  if (held.state !== 'sent' || !isAnswered) return both
  const { out, ...settled } = both
  return present({ ...settled, state: pin.state, ended: pin.ended })
}

function mergedFields<T extends object>(held: T | undefined, pin: T | undefined): T | undefined {
  return held && pin ? { ...pin, ...held } : (held ?? pin)
}
