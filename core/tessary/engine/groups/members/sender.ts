import type { GroupMember } from '#packages/contracts/tessary-crypto.ts'
import { heldFriend } from '../../friends/records.ts'
import type { Sender } from '../../types/devices.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { clashOfDevice } from './clash.ts'

/**
 * Whether a frame of another person’s comes from that member. The handle alone doesn’t tell: it may
 * have been somebody else’s when they were added.
 */
export function isSentBy(
  n: FeatureState,
  { device, friend: handle }: Sender,
  member: Pick<GroupMember, 'handle' | 'root'>,
): boolean {
  if (handle !== member.handle) return false
  const friend = heldFriend(n, handle)
  const isFriends = friend?.head.devices.some(({ id }) => id === device.id)
  const root = isFriends ? friend?.root : clashOfDevice(n, device.id)?.root
  return root === member.root
}
