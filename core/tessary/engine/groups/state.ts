import { type GroupChange, memberOf } from '#packages/contracts/tessary-crypto.ts'
import { personOf } from '../device/records.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { GroupFile, GroupState } from '../types/groups.ts'
import { headOfGroup } from './records.ts'

/** What a group is to this person. Only "in" lets them write, sign changes and carry it on. */
export function stateOf(n: FeatureState, group: GroupFile): GroupState {
  const head = headOfGroup(group)
  const me = personOf(n)?.handle
  if (head && me && memberOf(head, me)) return 'in'
  if (group.joining) return 'joining'
  if (group.invite) return 'invited'
  return me && wentOut(group.changes, me)?.kind === 'remove' ? 'removed' : 'left'
}

/** The last change that took somebody out of a group. */
export function wentOut(changes: readonly GroupChange[], handle: string): GroupChange | undefined {
  return changes.findLast(
    ({ kind, who }) => who === handle && (kind === 'remove' || kind === 'leave'),
  )
}
