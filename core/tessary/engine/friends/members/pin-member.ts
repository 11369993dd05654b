import { present } from '#packages/contracts'
import { workDevicesOf } from '#packages/contracts/tessary-crypto.ts'
import { log } from '../../device/told.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'
import { oweAll } from '../answers/owe.ts'
import { meOf } from '../me.ts'
import { putFriend } from '../records.ts'
import { nowFriends } from '../upkeep/now-friends.ts'

/** A group’s member becomes the person’s own friend, with the device list held already. */
export function pinMember(n: FeatureState, member: Friend, line: string) {
  const { vouched: _, ...friend } = member
  putFriend(n, { ...friend, state: 'pinned' })
  log(n, line)
  nowFriends(n, friend)
}

/** Asks a member to be friends, or says yes to their ask. */
export async function oweMember(
  n: FeatureState,
  { head }: Friend,
  said: 'ask' | 'yes',
  group: string,
) {
  const face = await meOf(n)
  n.closed.throwIfAborted()
  oweAll(n, workDevicesOf(head), { said, group, ...present(face) })
}
