import { present } from '#packages/contracts'
import type { ChainLink } from '#packages/contracts/tessary-crypto.ts'
import { changed, log } from '../../device/told.ts'
import { forgetDevice } from '../../frames/heard.ts'
import { reconcile } from '../../link/reconcile.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'
import { letGoAnswers } from '../answers/owe.ts'
import { friendsOf, heldFriend, putFriend, writeFriends } from '../records.ts'

/** Somebody’s list ended. `head` is the last link with their devices, `link` the one that ended it. */
export function leftNow(
  n: FeatureState,
  handle: string,
  root: string,
  head: ChainLink,
  link?: ChainLink,
) {
  const friend = heldFriend(n, handle)
  if (!friend || friend.root !== root || friend.ended === 'left') return
  const { out: _, fork: __, into: ___, ...rest } = friend
  const departure = { at: n.sw.now(), ...present({ link }) }
  putFriend(n, { ...rest, head, state: 'ended', ended: 'left', left: departure })

  const devices = [...friend.head.devices, ...head.devices].map(({ id }) => id)
  for (const id of devices) {
    n.friendsOn.delete(id)
    forgetDevice(n, id)
  }
  n.on.letGoCopies(devices)
  letGoAnswers(n, devices)
  const who = friend.vouched === undefined ? 'a friend' : 'a group member'
  log(n, `${who} left the Tessary: their chain ended`)
  reconcile(n)
  changed(n)
}

/** The person was shown who left: their islands stand until the app is opened again. */
export function leftShown(n: FeatureState) {
  markLeft(n, ({ shown }) => !shown, { shown: true })
}

/** The window opened the app: the islands of those whose leaving was shown before are gone. */
export function openedNow(n: FeatureState) {
  if (!markLeft(n, ({ shown, gone }) => shown === true && !gone, { gone: true })) return
  log(n, 'the islands of who left the Tessary are gone from your water')
  changed(n)
}

type Left = NonNullable<Friend['left']>

/** Whether any was there to mark. */
function markLeft(n: FeatureState, fits: (left: Left) => boolean, mark: Partial<Left>): boolean {
  const friends = friendsOf(n)
  const next = friends.map((friend) =>
    friend.left && fits(friend.left) ? { ...friend, left: { ...friend.left, ...mark } } : friend,
  )
  if (next.every((friend, at) => friend === friends[at])) return false
  writeFriends(n, next)
  return true
}
