import type { DevicePublic, DeviceSecret } from './device-keys.ts'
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

export type MessageFields = Omit<MessageRecord, 'v' | 'nonce' | 'id' | 'sig'>

/** Why a message isn’t kept. */
export type MessageCheck =
  { ok: true } | { ok: false; why: 'shape' | 'id' | 'device' | 'signature' }

export function makeMessage(_secret: DeviceSecret, _fields: MessageFields): MessageRecord {
  throw new Error('not here yet')
}

export function checkMessage(
  _record: unknown,
  _devices: readonly Pick<DevicePublic, 'id' | 'signPub'>[],
): MessageCheck {
  throw new Error('not here yet')
}

export function fileHashOf(_bytes: Uint8Array): string {
  throw new Error('not here yet')
}

export function isChatKey(_value: unknown): _value is string {
  throw new Error('not here yet')
}

export function isReaction(_record: MessageRecord): boolean {
  throw new Error('not here yet')
}

export function isNotice(_value: unknown): _value is Notice {
  throw new Error('not here yet')
}

export function isEmoji(_value: unknown): _value is string {
  throw new Error('not here yet')
}

export function isMessagePart(_value: unknown): _value is MessagePart {
  throw new Error('not here yet')
}

export function isReceipt(_value: unknown): _value is Receipt {
  throw new Error('not here yet')
}

/** The words of a message, unless they are blank or too long. */
export function messageWordsOf(_words: unknown): string | undefined {
  throw new Error('not here yet')
}

/** The files of a message, none when there are none; nothing when one can’t be sent. */
export function messageFilesOf(_files: unknown): MessageFile[] | undefined {
  throw new Error('not here yet')
}

/** The indices of the files that travel inside the message’s own frame. */
export function inlineOf(_record: MessageRecord): Set<number> {
  throw new Error('not here yet')
}

/** Where the parts of a file begin, in bytes. */
export function partStarts(_size: number): number[] {
  throw new Error('not here yet')
}

/** What to send of the files whose bytes are given by index. */
export function wireOf(
  _record: MessageRecord,
  _bytes: ReadonlyMap<number, Uint8Array>,
): { data?: string[]; parts: MessagePart[] } {
  throw new Error('not here yet')
}

/** The bytes of a file that came with its message; nothing for one that comes in parts. */
export function inlineFile(
  _record: MessageRecord,
  _data: unknown,
  _index: number,
): Uint8Array | 'bad' | undefined {
  throw new Error('not here yet')
}

/** Keeps one part under its place in `held`, and gives the whole file once all are there. */
export function addPart(
  _file: MessageFile,
  _held: Map<number, Uint8Array>,
  _part: MessagePart,
): Uint8Array | 'bad' | 'kept' {
  throw new Error('not here yet')
}

export interface ReactionGroup {
  emoji: string
  count: number
  /** Whether the person is among them. */
  mine: boolean
  /** Their handles, the earliest first. */
  who: string[]
}

/** By the id of the message reacted to. */
export function reactionsOf(
  _records: readonly MessageRecord[],
  _me: string,
): Map<string, ReactionGroup[]> {
  throw new Error('not here yet')
}

/** The emoji that a press on one sends: none when it takes one’s own back. */
export function reactionAfter(
  _records: readonly MessageRecord[],
  _me: string,
  _id: string,
  _emoji: string,
): string {
  throw new Error('not here yet')
}

/** How far a copy of a message came on one device. */
export interface Delivery {
  /** The handle of the device’s person. */
  who: string
  state: 'going' | 'reached' | 'read'
  /** When that was learnt. */
  at: number
}

export interface MarksInput {
  /** By device id. */
  to: Readonly<Record<string, Delivery>>
  /** The chat is the person’s own. */
  self: boolean
  me: string
  /** The devices that a copy is still owed to. */
  owed: readonly string[]
  /** Whether the relay last said that the device is off. */
  off: (device: string) => boolean
}

export interface Marks {
  look: 'one' | 'two' | 'read'
  /** One for each person; in one’s own chat one for each device. */
  rows: { id: string; state: 'read' | 'has' | 'held' | 'going'; at?: number }[]
}

/** The delivery marks under a message written here; nothing when it went to nobody. */
export function marksOf(_message: MarksInput): Marks | undefined {
  throw new Error('not here yet')
}
