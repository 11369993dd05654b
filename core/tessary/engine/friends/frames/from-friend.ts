import {
  type Frame,
  isDeviceSystem,
  isRecord,
  isWebForm,
  isWorkForm,
  nameOf,
  present,
} from '#packages/contracts'
import { type ChainDevice, linkHash } from '#packages/contracts/tessary-crypto.ts'
import { changed } from '../../device/told.ts'
import { heardFrom } from '../../frames/heard.ts'
import { count } from '../../frames/send.ts'
import { takeFrame } from '../../frames/take-frame.ts'
import { heldMember } from '../../groups/members/held-member.ts'
import type { Sender } from '../../types/devices.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'
import { gotAnswer } from '../answers/got.ts'
import { answersHeard } from '../answers/send.ts'
import { knockOfDevice, takeKnockAnswer } from '../knocks/knock-answer.ts'
import { isMemberAsk, memberFrame } from '../members/member-frame.ts'
import { heldFriend, putFriend } from '../records.ts'
import { greetFriend } from '../upkeep/greet-friend.ts'
import { refreshOne } from '../upkeep/refresh.ts'
import { endedIn, takeAfterEnd } from './ended-in.ts'
import { markPinned, takeFriendBody } from './take-friend-body.ts'

/**
 * A frame of a device on a held person’s list. `clash` marks a group’s member whose keys aren’t
 * those of the friend held here by that handle.
 */
export async function fromFriend(n: FeatureState, friend: Friend, frame: Frame, clash = false) {
  const device = friend.head.devices.find(({ id }) => id === frame.from)
  if (!device) return count(n, 'untrusted')
  const body = takeFrame(n, device, frame)
  if (body === undefined) return
  if (frame.kind === 'handshake') return heardFrom(n, device.id)

  const before = n.friendsOn.get(device.id)
  const greeted = before?.greeted === true
  n.friendsOn.set(device.id, { on: true, seen: n.sw.now(), greeted })
  if (frame.kind === 'ended') return clash ? count(n, 'ended') : endedIn(n, friend, body)
  if (!clash && frame.head && frame.head !== linkHash(friend.head)) refreshOne(n, friend.handle)

  const vouched = friend.vouched !== undefined
  const from: Sender = { device, own: false, friend: friend.handle, ...(vouched && { vouched }) }
  if (vouched) await fromMember(n, friend, { from, device }, frame, body)
  else if (frame.kind === 'hello') hello(n, friend, device, body)
  else if (frame.kind === 'friend') takeFriendBody(n, friend, device, body)
  else await handOnChat(n, from, frame, body)

  heardFrom(n, device.id)
  answersHeard(n, device.id)
  if (!vouched) n.on.groupsHeard(friend.handle, device)
  if (vouched || frame.kind === 'hello' || !before?.on) changed(n)
}

/** Whoever is held on an admin’s word alone may only take part in groups, or become a friend. */
async function fromMember(
  n: FeatureState,
  friend: Friend,
  { from, device }: { from: Sender; device: ChainDevice },
  frame: Frame,
  body: unknown,
) {
  if (frame.kind === 'hello' || (await handOnChat(n, from, frame, body))) return
  if (frame.kind !== 'friend') return count(n, 'not a friend')
  if (gotAnswer(n, device.id, body)) return
  if (isMemberAsk(body)) {
    const member = heldMember(n, friend)
    return member ? memberFrame(n, member, device, body) : count(n, 'not a friend')
  }
  const knock = knockOfDevice(n, device.id)
  if (knock) return takeKnockAnswer(n, knock, device, body)
  const record = heldFriend(n, friend.handle)
  const isOver = record?.state === 'ended' && record.vouched === undefined
  if (isOver && record.root === friend.root) takeAfterEnd(n, record, device, body)
  else count(n, 'not a friend')
}

/** Hands on what belongs to chats and groups; whether it did. */
async function handOnChat(n: FeatureState, from: Sender, frame: Frame, body: unknown) {
  if (frame.kind === 'message') await n.on.messageIn(from, frame, body)
  else if (frame.kind === 'receipt') await n.on.receiptIn(from, body)
  else if (frame.kind === 'group') await n.on.groupFrame(from, body)
  else return false
  return true
}

function hello(n: FeatureState, friend: Friend, device: ChainDevice, body: unknown) {
  if (isRecord(body)) keepDeviceName(n, friend, device.id, body)
  const latest = heldFriend(n, friend.handle)
  if (!latest) return
  // Only friends are greeted: another device of this person’s accepted, and had the answer.
  if (latest.state === 'sent' && !latest.out) markPinned(n, latest, device)
  if (!isRecord(body) || body.back !== true) greetFriend(n, latest, device.id, true)
  if (latest.into) n.on.askInto(latest.into, device)
}

/** Keeps what a device is called and what it is. */
function keepDeviceName(
  n: FeatureState,
  friend: Friend,
  id: string,
  body: Record<string, unknown>,
) {
  const name = nameOf(body.name)
  const system = isDeviceSystem(body.system) ? body.system : undefined
  const about = friend.devices?.[id]
  if (!name || (name === about?.name && (!system || system === about?.system))) return
  const form = isWorkForm(body.form) || isWebForm(body.form) ? body.form : undefined
  const devices = { ...friend.devices, [id]: { name, ...present({ form, system }) } }
  putFriend(n, { ...friend, devices })
}
