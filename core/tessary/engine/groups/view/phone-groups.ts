/*
 * Lists for a phone the groups that groupsIn gives, each with its newest change's hash and its
 * members. A group without any change is skipped, and members who have left are dropped before
 * phoneMember describes the rest.
 */
import { present } from '#packages/contracts'
import { changeHash, type GroupMember, isFrozen } from '#packages/contracts/tessary-crypto.ts'
import { personOf } from '../../device/records.ts'
import { heldFriend } from '../../friends/records.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { GroupFile } from '../../types/groups.ts'
import { facesThatFit } from '../../view/faces.ts'
import { clashIn } from '../members/clash.ts'
import { heldMember } from '../members/held-member.ts'
import { hasLeft, memberHead } from '../members/member-devices.ts'
import { headOfGroup } from '../records.ts'
import { groupsIn } from '../state.ts'
import { groupTitle } from '../title.ts'

/** The groups in which this person talks, as a phone lists them. */
export function phoneGroups(n: FeatureState) {
  // Made once per call and shared by all members of all groups, so the same function handles each
  // picture in this list.
  const face = facesThatFit()
  const groups = groupsIn(n).flatMap((group) => {
    const head = headOfGroup(group)
    if (!head) return []
    const members = head.members.filter((member) => !hasLeft(n, group, member))
    return present({
      id: group.id,
      name: groupTitle(n, head),
      seq: head.seq,
      head: changeHash(head),
      frozen: isFrozen(head) || undefined,
      members: members.map((member) => phoneMember(n, group, member, face)),
    })
  })
  return { groups, at: n.sw.now() }
}

function phoneMember(
  n: FeatureState,
  group: GroupFile,
  { handle, root, admin }: GroupMember,
  face: ReturnType<typeof facesThatFit>,
) {
  // The own entry stays this short: no name, picture, list head or voucher is sent for it.
  if (handle === personOf(n)?.handle) return present({ handle, root, admin })
  const friend = heldFriend(n, handle)
  const vouched = heldMember(n, { handle, root }, [group])?.vouched
  // A clash is reported as doubt only when nobody vouches for exactly this handle and root; a
  // voucher hides it.
  return present({
    handle,
    root,
    admin,
    name: friend?.name,
    pic: friend && face(friend),
    head: memberHead(n, group, { handle, root }),
    vouched,
    doubt: vouched === undefined ? clashIn(group, handle)?.by : undefined,
  })
}
