import { createHash } from 'node:crypto'
import { isRecord } from '../is-record.ts'
import { listBytes } from './encodings.ts'
import { isGroupId } from './handles.ts'

/**
 * What a signed change does to a group. Only `make` begins a record; an admin adds, removes and
 * names admins; whoever leaves takes themselves off.
 */
export const GROUP_KINDS = ['make', 'add', 'remove', 'admin', 'leave', 'rename'] as const
export type GroupKind = (typeof GROUP_KINDS)[number]

export interface GroupMember {
  handle: string
  /** The id of the first device of their list. */
  root: string
  admin?: true
}

/** One signed change of a group: who did what, and all members after it. */
export interface GroupChange {
  v: 1
  /** The group’s id, which is the hash of its first change; empty in that one. */
  group: string
  /** From 1. */
  seq: number
  /** The hash of the change before, empty in the first. */
  prev: string
  /** The signer’s wall clock, in milliseconds. */
  at: number
  kind: GroupKind
  /** The signer. */
  by: { handle: string; device: string }
  /** Whom it is about. */
  who: string
  /** Empty for a group without one. */
  name: string
  members: GroupMember[]
  sig: string
}

/** The record that a message was written against. */
export interface GroupHead {
  seq: number
  head: string
}

export type UnsignedChange = Omit<GroupChange, 'sig'>

/** A group’s name as its record may hold it; nothing when no name is left. */
export function groupNameOf(text: unknown): string | undefined {
  if (typeof text !== 'string') return undefined
  // The cut may leave a blank at the end, and no other device would take that name.
  return text.replace(/\s+/g, ' ').trim().slice(0, 64).trimEnd() || undefined
}

export function isGroupHead(value: unknown): value is GroupHead {
  if (!isRecord(value)) return false
  return Number.isSafeInteger(value.seq) && Number(value.seq) >= 1 && isGroupId(value.head)
}

export function groupHeadOf(change: GroupChange): GroupHead {
  return { seq: change.seq, head: changeHash(change) }
}

/** The id of the group that a change belongs to. */
export function groupIdOf(change: GroupChange): string {
  return change.seq === 1 ? changeHash(change) : change.group
}

/** What a change’s signature covers. */
export function changeBytes(change: UnsignedChange): Uint8Array<ArrayBuffer> {
  return listBytes(['tessary.group.v1', ...changeFields(change)])
}

/** What the next change and messages name a change by. Equal hashes are the same change. */
export function changeHash(change: GroupChange): string {
  const bytes = listBytes(['tessary.group.hash.v1', ...changeFields(change), change.sig])
  return createHash('sha256').update(bytes).digest('hex')
}

export function memberOf(change: UnsignedChange, handle: string): GroupMember | undefined {
  return change.members.find((member) => member.handle === handle)
}

export function isAdmin(change: UnsignedChange, handle: string): boolean {
  return memberOf(change, handle)?.admin === true
}

/** Without an admin, members can only leave, for ever. */
export function isFrozen(change: UnsignedChange): boolean {
  return !change.members.some(({ admin }) => admin)
}

export function without(members: readonly GroupMember[], handle: string): GroupMember[] {
  return members.filter((member) => member.handle !== handle)
}

export function withAdmin(members: readonly GroupMember[], handle: string): GroupMember[] {
  return members.map((member) => (member.handle === handle ? { ...member, admin: true } : member))
}

/** Whether both lists hold the same members in the same order. */
export function sameMembers(a: readonly GroupMember[], b: readonly GroupMember[]): boolean {
  return JSON.stringify(triplesOf(a)) === JSON.stringify(triplesOf(b))
}

function changeFields(change: UnsignedChange): unknown[] {
  const { v, group, seq, prev, at, kind, by, who, name, members } = change
  return [v, group, seq, prev, at, kind, by.handle, by.device, who, name, triplesOf(members)]
}

function triplesOf(members: readonly GroupMember[]) {
  return members.map(({ handle, root, admin }) => [handle, root, admin === true])
}
