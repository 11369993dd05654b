import type { GroupHead } from './group.ts'

/**
 * A chat message, a reaction or a notice, as its writer’s device signed it. Everyone who gets it
 * checks it before keeping it.
 */
export interface MessageRecord {
  v: 1
  /** The writer’s handle. */
  from: string
  /** The id of the device it was written on. */
  device: string
  /** A handle, the writer’s own for a note to themselves, or a group’s id. */
  to: string
  /** The writer’s wall clock, in milliseconds. */
  at: number
  nonce: string
  /** Empty for a reaction, a notice and files alone. */
  words: string
  id: string
  /** The hash of the newest link of the writer’s device list. */
  head?: string
  group?: GroupHead
  files?: MessageFile[]
  reply?: { id: string; from: string; words: string }
  /** An empty emoji takes the reaction back. */
  react?: { id: string; emoji: string }
  notice?: Notice
  sig: string
}

export interface MessageFile {
  name: string
  /** A media type. */
  type: string
  size: number
  hash: string
}

export interface Notice {
  title: string
  text: string
  press?: { label: string; link: string }
}

/** One part of a file that didn’t fit into the message’s own frame. */
export interface MessagePart {
  /** The message’s id. */
  id: string
  /** The file’s index. */
  file: number
  /** Where in the file it begins, in bytes. */
  at: number
  data: string
}

/** What a `message` frame carries: a record, or a part of one of its files. */
export type MessageBody =
  { record: MessageRecord; data?: string[]; hand?: true } | { part: MessagePart }

/** What a `receipt` frame says of messages that came. */
export interface Receipt {
  said: 'reached' | 'read'
  ids: string[]
}
