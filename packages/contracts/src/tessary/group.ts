import type { ChainKind, Held } from './chain.ts'
import type { DeviceSecret } from './device-keys.ts'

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

/** A device of a member, as their device list has it. */
export interface GroupSigner {
  id: string
  signPub: string
  kind: ChainKind
}

/** The devices of that person; nothing when no list of that handle and root is held. */
export type GroupKeys = (handle: string, root: string) => readonly GroupSigner[] | undefined

export interface GroupPress {
  kind: GroupKind
  by: { handle: string; device: string }
  at: number
  who?: string
  /** For an add. */
  root?: string
  /** For a rename. */
  name?: string
}

export type NextChange = { ok: true; change: UnsignedChange } | { ok: false; why: string }

export type VerifiedGroup =
  | { ok: true; id: string; head: GroupChange }
  /** `seq` is the place of the first change that fails, from 1. */
  | { ok: false; seq: number; why: string }

/** What to do about a run of changes that someone sent; `from` is the number of a change. */
export type Merge =
  | { kind: 'same' | 'bad' }
  /** Ask the sender for their changes from there on. */
  | { kind: 'need'; from: number }
  /** Send them ours from there on. */
  | { kind: 'keep'; from: number }
  /** Verify the record from there on, then keep it. `dropped` lists our changes that it lost. */
  | { kind: 'take'; record: GroupChange[]; from: number; dropped: GroupChange[] }

export function groupNameOf(_text: unknown): string | undefined {
  throw new Error('not here yet')
}

export function isGroupId(_value: unknown): _value is string {
  throw new Error('not here yet')
}

export function isGroupHead(_value: unknown): _value is GroupHead {
  throw new Error('not here yet')
}

export function groupHeadOf(_change: GroupChange): GroupHead {
  throw new Error('not here yet')
}

export function changeBytes(_change: UnsignedChange): Uint8Array<ArrayBuffer> {
  throw new Error('not here yet')
}

export function changeHash(_change: GroupChange): string {
  throw new Error('not here yet')
}

export function firstChange(_first: {
  name: string
  by: { handle: string; device: string }
  root: string
  at: number
}): UnsignedChange {
  throw new Error('not here yet')
}

export function signChange(_secret: DeviceSecret, _change: UnsignedChange): GroupChange {
  throw new Error('not here yet')
}

export function nextChange(_head: GroupChange, _press: GroupPress): NextChange {
  throw new Error('not here yet')
}

export function verifyGroup(_changes: unknown, _keys: GroupKeys): VerifiedGroup {
  throw new Error('not here yet')
}

export function verifyFrom(
  _held: readonly GroupChange[],
  _next: readonly GroupChange[],
  _keys: GroupKeys,
): Held {
  throw new Error('not here yet')
}

export function mergeRecords(
  _mine: readonly GroupChange[],
  _theirs: readonly GroupChange[],
): Merge {
  throw new Error('not here yet')
}

export function memberOf(_change: UnsignedChange, _handle: string): GroupMember | undefined {
  throw new Error('not here yet')
}

export function isAdmin(_change: UnsignedChange, _handle: string): boolean {
  throw new Error('not here yet')
}

export function isFrozen(_change: UnsignedChange): boolean {
  throw new Error('not here yet')
}
