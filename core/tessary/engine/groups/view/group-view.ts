/*
 * Builds the plain object by which a window draws one group. groupView takes the group's newest
 * change for the title, the members and the flags, and hands members, changes and the invitation
 * to helpers. Those look up names, pictures and presence in the friend records and in n.friendsOn,
 * always by handle or device id. Details that don't apply are given as undefined, and the objects
 * go through present before they are returned.
 */
import { present } from '#packages/contracts'
import {
  type GroupChange,
  type GroupMember,
  isAdmin,
  isFrozen,
} from '#packages/contracts/tessary-crypto.ts'
import { personOf } from '../../device/records.ts'
import { askedOf } from '../../friends/members/records.ts'
import { heldFriend, pinnedOf } from '../../friends/records.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { GroupFile } from '../../types/groups.ts'
import { clashIn } from '../members/clash.ts'
import { heldMember } from '../members/held-member.ts'
import { hasLeft, memberDevices } from '../members/member-devices.ts'
import { headOfGroup } from '../records.ts'
import { stateOf, wentOut } from '../state.ts'
import { groupTitle } from '../title.ts'

/** A group as the window shows it; undefined for one without any change. */
export function groupView(n: FeatureState, group: GroupFile) {
  const head = headOfGroup(group)
  if (!head) return undefined
  const { id, changes, since, tone, asked = [] } = group
  const state = stateOf(n, group)
  const me = personOf(n)?.handle ?? ''
  // The newest change may still list somebody who has left. They are dropped from the rows here,
  // while the title and the admin and frozen flags are worked out from the whole change.
  const members = head.members.filter((member) => !hasLeft(n, group, member))
  // Changes are mapped into a fresh array before it is reversed, so group.changes keeps its own
  // order; memberView needs that, as it takes the maker from the first entry.
  return present({
    id,
    name: groupTitle(n, head, { asked: asked.map(({ handle }) => handle) }),
    state,
    seq: head.seq,
    members: members.map((member) => memberView(n, group, member)),
    changes: changes.map((change) => changeView(n, change)).reverse(),
    admin: isAdmin(head, me),
    frozen: isFrozen(head),
    since,
    tone,
    asked:
      asked.length > 0
        ? asked.map(({ handle, at }) => present({ handle, at, ...friendFace(n, handle) }))
        : undefined,
    invite: inviteView(n, group),
    out: state === 'removed' || state === 'left' ? outView(n, changes, me) : undefined,
    unnamed: head.name === '' || undefined,
  })
}

/**
 * This person's own row returns early, without friend or presence lookups. Others are matched on
 * handle and root together, since a record held here under the same handle can have another root.
 */
function memberView(n: FeatureState, group: GroupFile, { handle, root, admin }: GroupMember) {
  const isMaker = group.changes[0]?.by.handle === handle || undefined
  const devices = memberDevices(n, group, { handle, root })
  if (handle === personOf(n)?.handle) {
    // This device counts even when the lookup finds none: an empty list shows 1, three devices
    // show 3.
    const mine = Math.max(1, devices.length)
    return present({ handle, root, you: true, admin, made: isMaker, on: true, devices: mine })
  }
  const record = heldFriend(n, handle)
  // A record under another root, or of an ended friendship, isn't used for this row; heldMember is
  // then asked for the person by way of this group.
  const isHeld = record?.root === root && record.state !== 'ended'
  const person = isHeld ? record : heldMember(n, { handle, root }, [group])
  // Needs a person who was found and has no voucher. Somebody unknown here gets undefined, not
  // true.
  const friend = (person && person.vouched === undefined) || undefined
  const isAsked = askedOf(n).some((ask) => ask.handle === handle && ask.root === root)
  // The times of all devices go into one list. Its length is checked below because Math.max of
  // nothing is -Infinity.
  const seenTimes = devices.flatMap(({ id }) => n.friendsOn.get(id)?.seen ?? [])
  return present({
    handle,
    root,
    name: person?.name,
    pic: person?.pic,
    admin,
    made: isMaker,
    on: anyOn(n, devices),
    seen: seenTimes.length > 0 ? Math.max(...seenTimes) : undefined,
    devices: devices.length,
    friend,
    asked: (!friend && isAsked) || undefined,
    vouched: person?.vouched,
    clash: person ? undefined : clashIn(group, handle)?.by,
    unverified: devices.length === 0 || undefined,
  })
}

function changeView(n: FeatureState, { seq, kind, who, by, at }: GroupChange) {
  const [whoName, byName] = [nameFor(n, who), nameFor(n, by.handle)]
  return { seq, kind, who, whoName, by: by.handle, byName, at }
}

/**
 * A joining under way takes precedence over the invitation, and the invitation's ask is then
 * withheld.
 */
function inviteView(n: FeatureState, { invite, joining }: GroupFile) {
  const waiting = joining ?? invite
  if (!waiting) return undefined
  const { by, at } = waiting
  const inviter = pinnedOf(n).find(({ handle }) => handle === by)
  const on = anyOn(n, inviter?.head.devices ?? [])
  return present({ by, ...friendFace(n, by), at, on, ask: joining ? undefined : invite?.ask })
}

function outView(n: FeatureState, changes: readonly GroupChange[], me: string) {
  const out = wentOut(changes, me)
  return out && { by: out.by.handle, byName: nameFor(n, out.by.handle), at: out.at }
}

function friendFace(n: FeatureState, handle: string) {
  const friend = pinnedOf(n).find((pinned) => pinned.handle === handle)
  return present({ name: friend?.name, pic: friend?.pic })
}

function nameFor(n: FeatureState, handle: string): string {
  if (handle === personOf(n)?.handle) return 'you'
  return heldFriend(n, handle)?.name ?? `@${handle}`
}

/**
 * While the link is closed everybody counts as off, whatever n.friendsOn says.
 */
function anyOn(n: FeatureState, devices: readonly { id: string }[]): boolean {
  return n.link?.isOpen() === true && devices.some(({ id }) => n.friendsOn.get(id)?.on)
}
