import { isGroupId, present } from '#packages/contracts'
import { isReceipt, type Receipt } from '#packages/contracts/tessary-crypto.ts'
import { deviceOf, personOf } from '../../device/records.ts'
import { changed } from '../../device/told.ts'
import { count } from '../../frames/send.ts'
import type { KeptMessage } from '../../types/chats.ts'
import type { Sender } from '../../types/devices.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { findMessage } from '../kept/kept-chats.ts'
import { saveChatSoon } from '../kept/save-chat.ts'

/** Takes what a device says of messages that reached it or were read on it. */
export function receiptIn(n: FeatureState, from: Sender, body: unknown) {
  if (!isReceipt(body)) return count(n, 'receipt')
  const changes = new Map<string, KeptMessage[]>()
  let isFirst = false
  for (const id of new Set(body.ids)) {
    const entry = findMessage(n, id)
    if (!entry || !isIn(entry.chat, from)) continue
    const after = afterReceipt(n, entry.message, from, body.said)
    if (!after) continue
    const { chat, message } = entry
    const others = changes.get(chat)
    if (others) others.push(after)
    else changes.set(chat, [after])
    const state = message.to?.[from.device.id]?.state ?? 'going'
    if (!from.own && after.to && state === 'going') isFirst = true
  }
  for (const [chat, change] of changes) saveChatSoon(n, chat, { change })
  if (isFirst) n.on.tell({ kind: 'receipt', from: from.device.id, to: ['mac'], who: from.friend })
  if (changes.size > 0) changed(n)
}

/** Another person says nothing of messages in a chat that isn’t theirs. */
function isIn(chat: string, { own, friend, vouched }: Sender): boolean {
  return own || isGroupId(chat) || (chat === friend && !vouched)
}

/** Undefined when the receipt changes nothing. */
function afterReceipt(
  n: FeatureState,
  message: KeptMessage,
  { device: by, own, friend }: Sender,
  said: Receipt['said'],
): KeptMessage | undefined {
  const { rec, to, owed = [] } = message
  // A friend’s device hands a message on to their others: those needn’t get it from here.
  const stillOwed = owed.filter((id) => id !== by.id && (own || to?.[id]?.who !== friend))
  const next = present({ ...message, owed: stillOwed.length > 0 ? stillOwed : undefined })
  if (rec.device === deviceOf(n)?.id) {
    const before = to?.[by.id]
    const state = said === 'read' || before?.state === 'read' ? 'read' : 'reached'
    if (before?.state !== state) {
      const who = before?.who ?? (own ? personOf(n)?.handle : friend) ?? ''
      next.to = { ...to, [by.id]: { who, state, at: n.sw.now() } }
    }
  }
  return stillOwed.length < owed.length || next.to !== to ? next : undefined
}
