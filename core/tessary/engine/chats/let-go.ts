import { removeFile } from '../own-file.ts'
import type { KeptMessage } from '../types/chats.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { forgetGathered } from './coming/acknowledge.ts'
import { endWait, endWaits } from './coming/waits.ts'
import { CHATS, removeChatFile } from './kept/chat-file.ts'
import {
  chatKeys,
  dropHeld,
  findMessage,
  forgetHeld,
  messagesOf,
  owedTo,
} from './kept/kept-chats.ts'
import { dropUnsaved, saveSoon } from './kept/save-chat.ts'
import { FILES, removeFiles } from './sending/files-here.ts'
import { letGoReceipts, RECEIPTS } from './sending/receipts.ts'

/** Forgets the copies and receipts owed to devices that are gone. */
export function letGoCopies(n: FeatureState, devices: readonly string[]) {
  const changes = new Map<string, KeptMessage[]>()
  for (const id of new Set(devices.flatMap((device) => owedTo(n, device)))) {
    const kept = findMessage(n, id)
    if (!kept) continue
    const { chat, message } = kept
    const { owed = [], ...rest } = message
    const left = owed.filter((device) => !devices.includes(device))
    const next = left.length > 0 ? { ...rest, owed: left } : rest
    changes.set(chat, [...(changes.get(chat) ?? []), next])
  }
  for (const [chat, change] of changes) saveSoon(n, chat, { change })
  letGoReceipts(n, { devices })
  for (const device of devices) n.off.delete(device)
}

/** Removes a chat with all that belongs to it, also one that can’t be read now. */
export function dropChat(n: FeatureState, chat: string) {
  const isKept = chatKeys(n).includes(chat)
  const messages = new Set(isKept ? messagesOf(n, chat).map(({ rec }) => rec.id) : [])
  dropUnsaved(n, chat)
  removeChatFile(n, chat)
  dropHeld(n, chat)
  for (const id of messages) {
    endWait(n, id)
    removeFiles(n, id)
  }
  letGoReceipts(n, { messages })
}

/** Leaves nothing of any chat. */
export function forgetChats(n: FeatureState) {
  const chats = chatKeys(n)
  for (const chat of chats) dropUnsaved(n, chat)
  forgetHeld(n)
  forgetGathered(n)
  endWaits(n)
  n.inflight.clear()
  for (const chat of chats) removeChatFile(n, chat)
  removeFile(n, RECEIPTS)
  // Files that couldn’t be read, and copies of damaged ones.
  for (const folder of [CHATS, FILES]) n.h.files.own().remove(folder)
}
