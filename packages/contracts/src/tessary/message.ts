import { createHash } from 'node:crypto'
import { present } from '../present.ts'
import { type DeviceSecret, sign } from './device-keys.ts'
import { listBytes } from './encodings.ts'
import type { GroupHead } from './group.ts'
import { makeMessageNonce } from './proofs.ts'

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

/** Signs a new message. It checks nothing. */
export function makeMessage(secret: DeviceSecret, fields: MessageFields): MessageRecord {
  const { from, device, to, at, words, head, group, files, reply, react, notice } = fields
  const base = { v: 1 as const, from, device, to, at, nonce: makeMessageNonce(), words }
  const record = present({
    ...base,
    id: messageId(base),
    head,
    group: group && { seq: group.seq, head: group.head },
    files: files?.length ? files.map(plainFile) : undefined,
    reply: reply && { id: reply.id, from: reply.from, words: reply.words },
    react: react && { id: react.id, emoji: react.emoji },
    notice: notice && plainNotice(notice),
  })
  return { ...record, sig: sign(secret, messageBytes(record)) }
}

function plainFile({ name, type, size, hash }: MessageFile): MessageFile {
  return { name, type, size, hash }
}

function plainNotice({ title, text, press }: Notice): Notice {
  return present({ title, text, press: press && { label: press.label, link: press.link } })
}

export function messageId(
  message: Pick<MessageRecord, 'from' | 'device' | 'to' | 'at' | 'nonce' | 'words'>,
): string {
  const { from, device, to, at, nonce, words } = message
  return hexHash(listBytes(['tessary.message.id.v1', from, device, to, at, nonce, words]))
}

export function fileHashOf(bytes: Uint8Array): string {
  return hexHash(bytes)
}

/** What a message’s signature covers. */
export function messageBytes(message: Omit<MessageRecord, 'sig'>): Uint8Array<ArrayBuffer> {
  const { v, id, from, device, to, at, nonce, words, head = null } = message
  const { group, files, reply, react, notice } = message
  const parts: unknown[] = []
  if (group) parts.push(['group', group.seq, group.head])
  if (files?.length) {
    parts.push(['files', ...files.map(({ name, type, size, hash }) => [name, type, size, hash])])
  }
  if (reply) parts.push(['reply', reply.id, reply.from, reply.words])
  if (react) parts.push(['react', react.id, react.emoji])
  if (notice) {
    const { title, text, press } = notice
    parts.push(['notice', title, text, press?.label ?? null, press?.link ?? null])
  }
  const fields = [v, id, from, device, to, at, nonce, words, head]
  return listBytes(['tessary.message.v1', ...fields, ...parts])
}

function hexHash(bytes: Uint8Array): string {
  return createHash('sha256').update(bytes).digest('hex')
}
