import { isRecord } from '#packages/contracts'
import { type JsonFile, jsonFile } from '#packages/store'
import { perState } from '../../per-state.ts'
import type { ChatFile, KeptMessage } from '../../types/chats.ts'
import type { FeatureState } from '../../types/feature-state.ts'

/** The folder of the chats’ files. */
export const CHATS = 'chats'

const files = perState(() => new Map<string, JsonFile<ChatFile>>())

/** Of all the app’s files only these aren’t held as they were read: chats are, by themselves. */
export function chatFile(n: FeatureState, chat: string): JsonFile<ChatFile> {
  const file = files(n).get(chat) ?? jsonFile(n.h.files.own(), keyOf(chat), chatIn)
  files(n).set(chat, file)
  return file
}

export function removeChatFile(n: FeatureState, chat: string) {
  n.h.files.own().remove(keyOf(chat))
  files(n).delete(chat)
}

function keyOf(chat: string): string {
  return `${CHATS}/${chat}.json`
}

function chatIn(json: unknown): ChatFile | undefined {
  if (!isRecord(json) || !Array.isArray(json.msgs)) return undefined
  const msgs = json.msgs.flatMap((entry) => keptEntry(entry, 0) ?? [])
  const gone = Array.isArray(json.gone) ? json.gone.filter((id) => typeof id === 'string') : []
  return gone.length > 0 ? { msgs, gone } : { msgs }
}

/**
 * An entry of a chat as it was written somewhere, or undefined for what is none: one must not cost
 * the others. `got` is for one that doesn’t say when it came.
 */
export function keptEntry(entry: unknown, got: number): KeptMessage | undefined {
  if (!isRecord(entry) || !isRecord(entry.rec)) return undefined
  const { rec, to, owed } = entry
  const isMessage =
    ['id', 'from', 'device', 'to', 'words'].every((name) => typeof rec[name] === 'string') &&
    Number.isFinite(rec.at)
  if (!isMessage || (to !== undefined && !isRecord(to))) return undefined
  if (owed !== undefined && !Array.isArray(owed)) return undefined
  const message = entry as object as KeptMessage
  return Number.isFinite(message.got) ? message : { ...message, got }
}
