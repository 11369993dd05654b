import { isRecord, nameOf, present } from '#packages/contracts'
import { type DevicePublic, memberOf, workDevicesOf } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../../background.ts'
import { personOf } from '../../device/records.ts'
import { changed } from '../../device/told.ts'
import { send } from '../../frames/send.ts'
import { picOf } from '../../friends/friend-check.ts'
import { meOf } from '../../friends/me.ts'
import { heldFriend, putFriend } from '../../friends/records.ts'
import type { Sender } from '../../types/devices.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'
import { headOfGroup, heldGroup } from '../records.ts'
import { isSentBy } from './sender.ts'

/** Shows this person’s name and face to members who are no friends, and asks for theirs. */
export function introduce(n: FeatureState, group: string, members: readonly Friend[]) {
  const devices = members
    .filter(({ state }) => state === 'pinned')
    .flatMap(({ head }) => workDevicesOf(head))
  if (devices.length > 0) showFace(n, group, devices, { reply: true })
}

/** A member’s name and face. Those of the person’s own friends come from these alone. */
export function meIn(n: FeatureState, from: Sender, id: string, face: unknown, reply: boolean) {
  const group = heldGroup(n, id)
  const head = group && headOfGroup(group)
  const sender = from.own ? undefined : head && memberOf(head, from.friend ?? '')
  if (!head || !sender || !isSentBy(n, from, sender)) return
  if (reply && memberOf(head, personOf(n)?.handle ?? '')) showFace(n, id, [from.device])

  const friend = heldFriend(n, sender.handle)
  if (friend?.vouched === undefined || friend.root !== sender.root || !isRecord(face)) return
  const profile = present({ name: nameOf(face.name), pic: picOf(face.pic) })
  const updated = { ...friend, ...profile }
  if (updated.name === friend.name && updated.pic === friend.pic) return
  putFriend(n, updated)
  changed(n)
}

function showFace(
  n: FeatureState,
  group: string,
  devices: readonly DevicePublic[],
  { reply }: { reply?: true } = {},
) {
  void background(n, 'showing a group’s members who this person is', async () => {
    const body = present({ group, me: await meOf(n), reply })
    for (const device of devices) send(n, device, 'group', body)
  })
}
