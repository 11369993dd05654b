import { type GroupChange, memberOf } from '#packages/contracts/tessary-crypto.ts'
import { personOf } from '../device/records.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { GroupFile, GroupState } from '../types/groups.ts'
import { groupsOf, headOfGroup } from './records.ts'

/** What a group is to this person. Only "in" lets them write, sign changes and carry it on. */
export function stateOf(n: FeatureState, group: GroupFile): GroupState {
  const head = headOfGroup(group)
  const me = personOf(n)?.handle
  // Anybody can write this person into a record: only Join has them in.
  if (group.invite) return 'invited'
  if (head && me && memberOf(head, me)) return 'in'
  if (group.joining) return 'joining'
  return me && wentOut(group.changes, me)?.kind === 'remove' ? 'removed' : 'left'
}

/** The last change that took somebody out of a group. */
export function wentOut(changes: readonly GroupChange[], handle: string): GroupChange | undefined {
  return changes.findLast(
    ({ kind, who }) => who === handle && (kind === 'remove' || kind === 'leave'),
  )
}

/** The groups that this person is in, the oldest first. */
export function groupsIn(n: FeatureState): GroupFile[] {
  return groupsOf(n).filter((group) => stateOf(n, group) === 'in')
}

/** Whether this person is or was a member; else they were only asked in. */
export function wasEverIn(n: FeatureState, group: GroupFile): boolean {
  const me = personOf(n)?.handle
  if (!me) return false
  return stateOf(n, group) === 'in' || wentOut(group.changes, me) !== undefined
}
