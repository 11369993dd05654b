import { isRecord } from '../is-record.ts'
import { type DevicePublic, verify } from './device-keys.ts'
import { isGroupHead } from './group.ts'
import { isGroupId, isHandle } from './handles.ts'
import { isCount } from './is-count.ts'
import { isHash } from './is-hash.ts'
import { ATTACH_BYTES, ATTACH_MOST, PART_BYTES, REACT_BYTES, WORDS_BYTES } from './limits.ts'
import {
  type MessageFile,
  type MessagePart,
  type MessageRecord,
  messageBytes,
  messageId,
  type Notice,
  type Receipt,
} from './message.ts'

/** Why a message isn’t kept. */
export type MessageCheck =
  { ok: true } | { ok: false; why: 'shape' | 'id' | 'device' | 'signature' }

/** Whether a record is a whole message that one of these devices wrote. */
export function checkMessage(
  record: unknown,
  devices: readonly Pick<DevicePublic, 'id' | 'signPub'>[],
): MessageCheck {
  if (!isMessage(record)) return { ok: false, why: 'shape' }
  if (record.id !== messageId(record)) return { ok: false, why: 'id' }
  const writer = devices.find(({ id }) => id === record.device)
  if (!writer) return { ok: false, why: 'device' }
  const holds = verify(writer.signPub, messageBytes(record), record.sig)
  return holds ? { ok: true } : { ok: false, why: 'signature' }
}

function isMessage(record: unknown): record is MessageRecord {
  if (!isRecord(record) || record.v !== 1) return false
  const { from, device, to, at, nonce, words, id, head, group, reply, sig } = record
  return (
    isHandle(from) &&
    (isGroupId(to) ? isGroupHead(group) : isHandle(to) && group === undefined) &&
    [device, id, sig].every((text) => typeof text === 'string') &&
    Number.isSafeInteger(at) &&
    typeof nonce === 'string' &&
    /^[\w-]{16,}$/.test(nonce) &&
    typeof words === 'string' &&
    hasOneContent(record) &&
    (reply === undefined || isReply(reply)) &&
    bytesOf(words) + (isReply(reply) ? bytesOf(reply.words) : 0) <= WORDS_BYTES &&
    (head === undefined || isHash(head))
  )
}

/** Whether it is a message, a reaction or a notice, and only one of them. */
function hasOneContent({ words, files, reply, react, notice }: Record<string, unknown>): boolean {
  if (notice === undefined && react === undefined) {
    const count = messageFilesOf(files)?.length
    if (count === undefined) return false
    return (words === '' && count > 0) || messageWordsOf(words) !== undefined
  }
  if (words !== '' || files !== undefined || reply !== undefined) return false
  if (notice !== undefined) return react === undefined && isNotice(notice)
  return isRecord(react) && isHash(react.id) && (react.emoji === '' || isEmoji(react.emoji))
}

function isReply(reply: unknown): reply is NonNullable<MessageRecord['reply']> {
  return (
    isRecord(reply) && isHash(reply.id) && isHandle(reply.from) && typeof reply.words === 'string'
  )
}

/** What names a chat: "self", a friend’s handle or a group’s id. */
export function isChatKey(value: unknown): value is string {
  return value === 'self' || isHandle(value) || isGroupId(value)
}

export function isReaction(record: MessageRecord): boolean {
  return record.react !== undefined
}

/** A title of one line, some text, and at most one press, which opens a page of the web. */
export function isNotice(value: unknown): value is Notice {
  if (!isRecord(value) || !isLine(value.title) || !isWords(value.text)) return false
  const { title, text, press } = value
  if (press === undefined) return bytesOf(title) + bytesOf(text) <= WORDS_BYTES
  if (!isRecord(press) || !isLine(press.label) || !isSafeLink(press.link)) return false
  const bytes = [title, text, press.label, press.link].map(bytesOf)
  return bytes.reduce((sum, size) => sum + size) <= WORDS_BYTES
}

/** Without a name and password: a link with them looks as if it led somewhere else. */
function isSafeLink(link: unknown): link is string {
  if (typeof link !== 'string' || /\s/.test(link)) return false
  const url = URL.parse(link)
  return url?.protocol === 'https:' && url.host !== '' && !url.username && !url.password
}

// The components are joiners, variation selectors, skin tones and the digits of keycaps.
const EMOJI = /^[\p{Extended_Pictographic}\p{Emoji_Component}]+$/u

/** What an emoji shows. Its components alone are none, digits among them. */
const SHOWN = /\p{Extended_Pictographic}|\p{Regional_Indicator}|\u20e3/u

export function isEmoji(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    bytesOf(value) <= REACT_BYTES &&
    EMOJI.test(value) &&
    SHOWN.test(value)
  )
}

export function isMessagePart(value: unknown): value is MessagePart {
  if (!isRecord(value) || !isHash(value.id)) return false
  const { file, at, data } = value
  return (
    isCount(file, 0, ATTACH_MOST - 1) &&
    isCount(at, 0, ATTACH_BYTES) &&
    at % PART_BYTES === 0 &&
    typeof data === 'string' &&
    // The base64 of one whole part.
    data.length <= (PART_BYTES / 3) * 4
  )
}

export function isReceipt(value: unknown): value is Receipt {
  if (!isRecord(value) || !Array.isArray(value.ids)) return false
  const isReceiptWord = value.said === 'reached' || value.said === 'read'
  return isReceiptWord && value.ids.length > 0 && value.ids.every(isHash)
}

/** The words of a message, unless they are blank or too long. */
export function messageWordsOf(words: unknown): string | undefined {
  return isWords(words) && bytesOf(words) <= WORDS_BYTES ? words : undefined
}

/** The files of a message: an empty list without any, nothing when one of them can’t go. */
export function messageFilesOf(files: unknown): MessageFile[] | undefined {
  if (files === undefined) return []
  if (!Array.isArray(files) || files.length === 0 || files.length > ATTACH_MOST) return undefined
  return files.every(isMessageFile) ? files : undefined
}

function isMessageFile(file: unknown): file is MessageFile {
  if (!isRecord(file)) return false
  const { name, type, size, hash } = file
  return (
    isWords(name) &&
    !/[\r\n/\\]/.test(name) &&
    bytesOf(name) <= 255 &&
    typeof type === 'string' &&
    /^[\w.+-]+\/[\w.+-]+$/.test(type) &&
    isCount(size, 1, ATTACH_BYTES) &&
    isHash(hash)
  )
}

function isWords(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== ''
}

function isLine(value: unknown): value is string {
  return isWords(value) && !/[\r\n]/.test(value)
}

function bytesOf(text: string): number {
  return Buffer.byteLength(text)
}
