/*
 * Decides whether a group’s changes form a valid record, in which every change names its
 * predecessor by hash and carries the full member list. A change passes through shape, place in
 * the record, the rules of its kind and finally its signature, and the first failure gives the
 * reason. `verifyGroup` walks a whole record from its start, while `verifyFrom` picks up after a
 * change already held. No state is kept between calls: the change before is handed along, and
 * signing keys come from the caller’s lookup.
 */
import { isRecord } from '../is-record.ts'
import type { ChainKind, Held } from './chain.ts'
import { verify } from './device-keys.ts'
import {
  changeBytes,
  changeHash,
  GROUP_KINDS,
  type GroupChange,
  type GroupKind,
  type GroupMember,
  groupIdOf,
  groupNameOf,
  isAdmin,
  isFrozen,
  memberOf,
  sameMembers,
  type UnsignedChange,
  withAdmin,
  without,
} from './group.ts'
import { isGroupId, isHandle } from './handles.ts'
import { isCount } from './is-count.ts'

/** A device of a member, as their device list has it. */
export interface GroupSigner {
  id: string
  signPub: string
  /**
   * Must be `mac` for the device to sign a change; see `badlySignedChange`.
   */
  kind: ChainKind
}

/** The devices of that person; nothing when no list of that handle and root is held. */
export type GroupKeys = (handle: string, root: string) => readonly GroupSigner[] | undefined

export type VerifiedGroup =
  | { ok: true; id: string; head: GroupChange }
  /** `seq` is the place of the first change that fails, from 1. */
  | { ok: false; seq: number; why: string }

/** Whether a list is the whole record of a group, each change signed by who may make it. */
export function verifyGroup(changes: unknown, keys: GroupKeys): VerifiedGroup {
  let id = ''
  let head: GroupChange | undefined
  // Anything but an array is walked as an empty list and so ends as `no changes`.
  for (const [place, change] of Array.isArray(changes) ? changes.entries() : []) {
    const why = refused(change, head, keys)
    if (why) return { ok: false, seq: place + 1, why }
    head = change as GroupChange
    // Set by the first change only: the hash of that change names the group.
    id ||= changeHash(head)
  }
  return head ? { ok: true, id, head } : { ok: false, seq: 1, why: 'no changes' }
}

/** Whether changes continue a record that is held, from any place in it. */
export function verifyFrom(
  held: readonly GroupChange[],
  next: readonly unknown[],
  keys: GroupKeys,
): Held {
  // `held` has to start at change 1, because places are worked out from `seq`. A run starting at 4
  // follows `held[2]`, the third change. A run starting at 1 has no predecessor and is checked as
  // a new record. An empty run passes.
  const [first] = next
  const seq = isRecord(first) ? Number(first.seq) : 1
  let before = seq > 1 ? held[seq - 2] : undefined
  if (seq > 1 && !before) return { ok: false, why: 'it starts after a change not held' }
  for (const change of next) {
    const checked = verifyChange(change, before, keys)
    if (!checked.ok) return checked
    // Only the first change is joined to `held`; each later one must follow its neighbour in the
    // run.
    before = change as GroupChange
  }
  return { ok: true }
}

/** Whether a change may follow the one before it, or begin a record. */
export function verifyChange(
  change: unknown,
  prev: GroupChange | undefined,
  keys: GroupKeys,
): Held {
  const why = refused(change, prev, keys)
  return why === undefined ? { ok: true } : { ok: false, why }
}

/**
 * Shape comes first, because the cast and all the later checks rely on it.
 */
function refused(change: unknown, prev: GroupChange | undefined, keys: GroupKeys) {
  const misshapen = misshapenChange(change)
  if (misshapen) return misshapen
  const checked = change as GroupChange
  return prev ? refusedNextChange(checked, prev, keys) : refusedFirstChange(checked, keys)
}

/** Why any value at all is no change; says nothing of who signed it. */
export function misshapenChange(change: unknown): string | undefined {
  if (!isRecord(change)) return 'not a change'
  const { v, seq, group, prev, at, kind, by, who, name, sig, members } = change
  if (v !== 1) return 'not a change of this version'
  if (!isCount(seq, 1)) return 'no number'
  // The first change can’t carry the group’s id, since that id is its own hash. It leaves both
  // `group` and `prev` empty; later changes need both.
  if (!(seq === 1 ? group === '' : isGroupId(group))) return 'no group'
  if (!(seq === 1 ? prev === '' : isGroupId(prev))) return 'no previous hash'
  if (!isCount(at, 0)) return 'no time'
  if (!GROUP_KINDS.includes(kind as GroupKind)) return 'a change of no kind'
  if (!isRecord(by) || !isHandle(by.handle) || !isText(by.device)) return 'signed by no one'
  if (!isHandle(who)) return 'about no one'
  // An empty name is allowed. Any other must come out of `groupNameOf` unchanged, so a name that
  // it would alter is refused, not corrected.
  if (name !== '' && (!isText(name) || groupNameOf(name) !== name)) return 'no name'
  if (typeof sig !== 'string') return 'not signed'
  if (!Array.isArray(members)) return 'no members'

  // Members are looked up by handle, so two entries with one handle would leave root and admin
  // standing ambiguous.
  const handles = new Set<unknown>()
  for (const member of members) {
    if (!isMember(member)) return 'a member without a handle or a root'
    if (handles.has(member.handle)) return 'a member listed twice'
    handles.add(member.handle)
  }
  return undefined
}

function isMember(member: unknown): member is GroupMember {
  if (!isRecord(member) || !isHandle(member.handle) || !isText(member.root)) return false
  // `admin: false` is refused: not being an admin is written by leaving the field out.
  return member.admin === undefined || member.admin === true
}

function isText(value: unknown): value is string {
  return typeof value === 'string' && value !== ''
}

function refusedFirstChange(change: GroupChange, keys: GroupKeys): string | undefined {
  if (change.seq !== 1 || change.kind !== 'make') return 'a group starts by being made'
  const [maker, ...others] = change.members
  const { handle } = change.by
  if (maker?.handle !== handle || !maker.admin || others.length > 0 || change.who !== handle) {
    return 'a group is made with its maker alone, an admin'
  }
  // There is no earlier change to take the root from, so the maker’s own entry gives it. `keys`
  // must still know a list for that handle and root.
  return badlySignedChange(change, maker.root, keys)
}

function refusedNextChange(
  change: GroupChange,
  prev: GroupChange,
  keys: GroupKeys,
): string | undefined {
  if (change.seq !== prev.seq + 1) return `not the next change (${prev.seq + 1})`
  if (change.prev !== changeHash(prev)) return 'it doesn’t follow the change before it'
  if (change.group !== groupIdOf(prev)) return 'another group'
  // The root comes from the change before, so a signer can’t bring in another root with the change
  // itself. The fallback never reaches the key lookup, because `againstRules` refuses a non-member
  // first.
  const root = memberOf(prev, change.by.handle)?.root ?? ''
  return againstRules(change, prev) ?? badlySignedChange(change, root, keys)
}

/** What a change may not do to the group as the change before left it. */
export function againstRules(change: UnsignedChange, prev: GroupChange): string | undefined {
  // Needs no signature, so `nextChange` can ask the same rules before a change is signed.
  const signer = change.by.handle
  if (change.kind === 'make') return 'a group is made once'
  if (!memberOf(prev, signer)) return 'signed by someone not in it'
  // Leaving skips both checks, so members who aren’t admins can go, even from a frozen group.
  if (change.kind !== 'leave') {
    if (isFrozen(prev)) return 'every admin is gone: only leaving'
    if (!isAdmin(prev, signer)) return 'only an admin changes who is in it'
  }
  if (change.kind !== 'rename' && change.name !== prev.name) return 'only a rename changes its name'
  return againstKind(change, prev)
}

function againstKind(change: UnsignedChange, prev: GroupChange): string | undefined {
  const { kind, who, members } = change
  const about = memberOf(prev, who)
  const bySelf = who === change.by.handle
  // Turns a check that must hold into a result: nothing when it holds, otherwise the reason.
  const unless = (holds: boolean, why: string) => (holds ? undefined : why)

  switch (kind) {
    case 'add': {
      // The newcomer must stand last. With ada and bob in the group, adding cyd has to give ada,
      // bob, cyd; without its last entry the list must match the old one.
      const added = members.at(-1)
      if (about) return 'they are in it already'
      if (added?.handle !== who || added.admin) {
        return 'an add puts one new member last, not an admin'
      }
      return unless(sameMembers(members.slice(0, -1), prev.members), 'an add changes nobody else')
    }
    case 'remove': {
      if (!about) return 'they aren’t in it'
      if (bySelf) return 'taking yourself off is leaving'
      const others = without(prev.members, who)
      return unless(sameMembers(members, others), 'a removal takes off one member only')
    }
    case 'admin': {
      if (!about) return 'they aren’t in it'
      if (about.admin) return 'they are an admin already'
      const expected = withAdmin(prev.members, who)
      return unless(sameMembers(members, expected), 'naming an admin changes nobody else')
    }
    case 'leave': {
      // No membership check is needed here: `againstRules` has already found the signer in the
      // group, and `who` must be the signer.
      if (!bySelf) return 'only they can leave'
      const others = without(prev.members, who)
      return unless(sameMembers(members, others), 'leaving takes off the one leaving only')
    }
    case 'rename':
      if (!bySelf) return 'a rename is about the one renaming'
      if (change.name === prev.name) return 'the same name'
      return unless(sameMembers(members, prev.members), 'a rename changes nobody')
    default:
      return 'a change of no kind'
  }
}

function badlySignedChange(change: GroupChange, root: string, keys: GroupKeys): string | undefined {
  // Looked up by handle and root together, so a list held for the same handle under another root
  // doesn’t count.
  const devices = keys(change.by.handle, root)
  if (!devices) return 'signed by someone whose list isn’t held'
  const signer = devices.find(({ id }) => id === change.by.device)
  if (!signer) return 'signed by a device not on their list'
  if (signer.kind !== 'mac') return 'only a work device signs a change'
  const holds = verify(signer.signPub, changeBytes(change), change.sig)
  return holds ? undefined : 'the signature doesn’t hold'
}
