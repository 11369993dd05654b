import { isRecord } from '#packages/contracts'
import { ownFile } from '../../own-file.ts'
import type { ChatFile, KeptMessage } from '../../types/chats.ts'
import type { FeatureState } from '../../types/feature-state.ts'

/** The folder of the chats’ files. */
export const CHATS = 'chats'

export function chatFile(n: FeatureState, chat: string) {
  return ownFile<ChatFile>(n, chatFileKey(chat), (json) => {
    if (!isRecord(json) || !Array.isArray(json.msgs)) return undefined
    const msgs = json.msgs.flatMap((entry) => keptEntry(entry, 0) ?? [])
    const gone = Array.isArray(json.gone) ? json.gone.filter((id) => typeof id === 'string') : []
    return gone.length > 0 ? { msgs, gone } : { msgs }
  })
}

export function chatFileKey(chat: string): string {
  return `${CHATS}/${chat}.json`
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
