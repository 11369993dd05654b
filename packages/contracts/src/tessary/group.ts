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
