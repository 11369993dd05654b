import {
  type DevicePublic,
  inlineFile,
  isReaction,
  type MessageRecord,
} from '#packages/contracts/tessary-crypto.ts'
import { ownOthers, personOf } from '../../device/records.ts'
import { changed, log } from '../../device/told.ts'
import { count } from '../../frames/send.ts'
import { fileKey } from '../../phones/take-part.ts'
import { ringMessage } from '../../talk/ring-message.ts'
import type { Sender } from '../../types/devices.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { keptChat, keptMessage } from '../kept/kept-chats.ts'
import { saveChatSoon } from '../kept/save-chat.ts'
import { sendToAll } from '../sending/copies.ts'
import { isHere, isWhole } from '../sending/files-here.ts'
import { tellReached } from './acknowledge.ts'
import { waitFor } from './waits.ts'

interface Copy {
  chat: string
  record: MessageRecord
  /** The devices that may have written it. */
  writers: readonly DevicePublic[]
  /** The files that came with it. */
  data: unknown
}

/**
 * Keeps a copy that passed its checks, once. One that comes again is acknowledged again: its sender
 * may have missed that.
 */
export function takeCopy(n: FeatureState, from: Sender, { chat, record, writers, data }: Copy) {
  const { id, device } = record
  const handedOn = from.device.id !== device
  const writer = writers.filter((other) => other.id === device)
  const senders = handedOn ? [...writer, from.device] : writer
  if (keptChat(n, chat).gone?.includes(id)) return tellReached(n, chat, id, senders)

  const before = keptMessage(n, chat, id)
  const isNew = !before
  // A second record by that id may name other files.
  const rec = before?.rec ?? record
  takeFiles(n, rec, data)
  if (isNew) keepCopy(n, chat, record, handedOn)
  const who = from.own ? {} : { who: from.friend }
  n.on.tell({ kind: 'message', from: from.device.id, to: ['mac'], chat, message: id, ...who })

  if (isWhole(n, rec)) tellReached(n, chat, id, senders)
  else {
    const wait = waitFor(n, chat, rec)
    if (handedOn) wait.via = from.device
  }
  if (isNew) changed(n)
}

function keepCopy(n: FeatureState, chat: string, record: MessageRecord, handedOn: boolean) {
  const now = n.sw.now()
  const isMine = record.from === personOf(n)?.handle
  const isRead = isReaction(record) || (isMine && chat !== 'self')
  // What another person’s device sends comes to this one alone of the person’s that are on.
  const owed = isMine || handedOn ? [] : ownOthers(n).map(({ id }) => id)
  const message = { rec: record, got: now, ...(isRead && { read: now }) }
  saveChatSoon(n, chat, { add: [owed.length > 0 ? { ...message, owed } : message] })
  sendToAll(n, owed, record.id)

  log(n, handedOn ? 'a message came, handed on by a device of yours' : 'a message came')
  if (!isMine && !isReaction(record)) ringMessage(n, chat, record)
}

function takeFiles(n: FeatureState, record: MessageRecord, data: unknown) {
  let isBad = false
  for (const index of record.files?.keys() ?? []) {
    if (isHere(n, record.id, index)) continue
    const bytes = inlineFile(record, data, index)
    if (bytes === 'bad') isBad = true
    else if (bytes) n.h.files.own().writeBytes(fileKey(record.id, index), bytes)
  }
  if (isBad) count(n, 'message file')
}
