import { present } from '../present.ts'
import { type DeviceSecret, sign } from './device-keys.ts'
import {
  changeBytes,
  changeHash,
  type GroupChange,
  type GroupKind,
  type GroupMember,
  groupIdOf,
  groupNameOf,
  memberOf,
  type UnsignedChange,
  withAdmin,
  without,
} from './group.ts'
import { againstRules } from './group-rules.ts'
import { isHandle } from './handles.ts'

export interface FirstChange {
  /** Empty for a group without a name. */
  name: string
  by: { handle: string; device: string }
  /** The signer’s. */
  root: string
  at: number
}

export function firstChange({ name, by, root, at }: FirstChange): UnsignedChange {
  const members = [{ handle: by.handle, root, admin: true as const }]
  const who = by.handle
  return { v: 1, group: '', seq: 1, prev: '', at, kind: 'make', by, who, name, members }
}

/** What a member wants changed. */
export interface GroupPress {
  kind: GroupKind
  by: { handle: string; device: string }
  at: number
  /** Whom it is about; leaving and renaming are about the one who presses. */
  who?: string
  /** The root of whom an add puts in. */
  root?: string
  /** What a rename gives. */
  name?: string
}

export type NextChange = { ok: true; change: UnsignedChange } | { ok: false; why: string }

/** The change that a press makes of a group, unless its rules refuse it. */
export function nextChange(head: GroupChange, press: GroupPress): NextChange {
  const { kind, by, at } = press
  const who = kind === 'leave' || kind === 'rename' ? by.handle : press.who
  if (!isHandle(who)) return refusal('about no one')
  if (kind === 'add' && !press.root) return refusal('an add needs their root')
  const name = kind === 'rename' ? groupNameOf(press.name) : head.name
  if (name === undefined) return refusal('no name')

  const change: UnsignedChange = {
    v: 1,
    group: groupIdOf(head),
    seq: head.seq + 1,
    prev: changeHash(head),
    at,
    kind,
    by,
    who,
    name,
    members: membersAfter(head, { kind, who, root: press.root ?? '' }).map(plainMember),
  }
  const why = againstRules(change, head)
  return why === undefined ? { ok: true, change } : refusal(why)
}

function refusal(why: string): NextChange {
  return { ok: false, why }
}

function membersAfter(
  head: GroupChange,
  { kind, who, root }: { kind: GroupKind; who: string; root: string },
) {
  const { members } = head
  if (kind === 'add') return memberOf(head, who) ? members : [...members, { handle: who, root }]
  if (kind === 'remove' || kind === 'leave') return without(members, who)
  return kind === 'admin' ? withAdmin(members, who) : members
}

/** Without what another device may have put beside it. */
function plainMember({ handle, root, admin }: GroupMember): GroupMember {
  return present({ handle, root, admin })
}

export function signChange(secret: DeviceSecret, change: UnsignedChange): GroupChange {
  return { ...change, sig: sign(secret, changeBytes(change)) }
}
