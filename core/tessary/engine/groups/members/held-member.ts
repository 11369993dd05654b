import type { GroupMember } from '#packages/contracts/tessary-crypto.ts'
import { heldFriend } from '../../friends/records.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'
import type { GroupFile } from '../../types/groups.ts'
import { groupsOf } from '../records.ts'
import { clashIn } from './clash.ts'

/**
 * Somebody who is held on an admin’s word alone. Where this person’s friendship with them ended, that
 * record stays as it is, and what a group holds of them stands beside it.
 */
export function heldMember(
  n: FeatureState,
  { handle, root }: Pick<GroupMember, 'handle' | 'root'>,
  groups: readonly Pick<GroupFile, 'clash'>[] = groupsOf(n),
): Friend | undefined {
  const record = heldFriend(n, handle)
  if (record?.root !== root) return undefined
  if (record.vouched !== undefined) return record.state === 'ended' ? undefined : record
  if (record.state !== 'ended') return undefined
  for (const group of groups) {
    const beside = clashIn(group, handle)
    if (beside?.root !== root || !beside.head) continue
    const { ended, left, out, landed, ...friend } = record
    return { ...friend, head: beside.head, state: 'pinned', vouched: beside.by }
  }
  return undefined
}
