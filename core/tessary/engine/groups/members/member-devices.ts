import {
  type ChainDevice,
  type ChainLink,
  canSealTo,
  type GroupMember,
  headOf,
  isEnded,
  workDevicesOf,
} from '#packages/contracts/tessary-crypto.ts'
import { chainOf, personOf } from '../../device/records.ts'
import { heldFriend } from '../../friends/records.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { GroupFile } from '../../types/groups.ts'
import { clashIn } from './clash.ts'

type In = Pick<GroupFile, 'clash'>
type Who = Pick<GroupMember, 'handle' | 'root'>

/** Where a member’s copies go; none while their list isn’t held. This person’s own are all theirs. */
export function memberDevices(n: FeatureState, group: In, member: Who): ChainDevice[] {
  return (memberHead(n, group, member)?.devices ?? []).filter(({ kind }) => canSealTo(kind))
}

/** Who keeps a member’s copy of the record: their computers, or the phone that has none yet. */
export function recordKeepers(n: FeatureState, group: In, member: Who): ChainDevice[] {
  const head = memberHead(n, group, member)
  return head ? workDevicesOf(head) : []
}

/** The newest link of a member’s list that counts in that group. */
export function memberHead(
  n: FeatureState,
  group: In,
  { handle, root }: Who,
): ChainLink | undefined {
  if (handle === personOf(n)?.handle) return headOf(chainOf(n))
  const clash = clashIn(group, handle)
  if (clash) return clash.root === root ? clash.head : undefined
  const friend = heldFriend(n, handle)
  return friend?.root === root && friend.state !== 'ended' ? friend.head : undefined
}

/** Whether a member’s handle ended; they stay in the record until an admin takes them out. */
export function hasLeft(n: FeatureState, group: In, { handle, root }: Who): boolean {
  const clash = clashIn(group, handle)
  if (clash?.root === root) return clash.head !== undefined && isEnded([clash.head])
  const friend = heldFriend(n, handle)
  return friend?.root === root && friend.ended === 'left'
}
