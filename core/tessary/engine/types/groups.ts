import type { ChainLink, GroupChange, MessageRecord } from '#packages/contracts/tessary-crypto.ts'

/** One group as this home holds it. */
export interface GroupFile {
  id: string
  /** The whole record, from the first change to the head. */
  changes: GroupChange[]
  since: number
  /** An invite that waits for the person’s answer. */
  invite?: GroupInvite
  /** The person pressed Join and isn’t in the record yet. */
  joining?: Omit<GroupInvite, 'ask'>
  /** Friends who were asked in and haven’t answered; on an admin’s computer. */
  asked?: { handle: string; at: number }[]
  /**
   * By handle: members whose root isn’t that of the friend held here, or whose friendship ended. Look
   * there with `clashIn`.
   */
  clash?: Record<string, Clash>
  /** Messages that came ahead of the record. */
  parked?: ParkedMessage[]
  tone?: unknown
}

export interface GroupInvite {
  /** The handle of the friend who asked. */
  by: string
  /** The device that the invite came from. */
  device: string
  at: number
  /** The ask that the person is shown. */
  ask: string
}

export interface Clash {
  root: string
  /** The admin who vouched for them. */
  by: string
  head?: ChainLink
}

/** A clash whose list was read, with the member’s handle. */
export interface ClashingMember extends Clash {
  handle: string
  head: ChainLink
}

export interface ParkedMessage {
  rec: MessageRecord
  /** The device it came from. */
  from: string
  own: boolean
  friend?: string
  hand?: true
}

export type GroupState = 'in' | 'joining' | 'invited' | 'removed' | 'left'

/** What a `group` frame says: one of these beside the group. */
export interface GroupBody {
  group: string
  invite?: GroupChange[]
  answer?: 'join' | 'not-now'
  me?: { name?: string; pic?: string }
  reply?: true
  /** Asks for the record from that change on. */
  ask?: number
  change?: GroupChange
  changes?: GroupChange[]
}
