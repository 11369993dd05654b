import { present } from '#packages/contracts'
import { isChatKey } from '#packages/contracts/tessary-crypto.ts'
import { log } from '../../device/told.ts'
import type { KeptMessage } from '../../types/chats.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { keptEntry, noteDamaged } from './chat-file.ts'
import { damagedChats, keptChat } from './kept-chats.ts'
import { saveChatNow } from './save-chat.ts'

/**
 * Takes in messages of a chat from another computer of the person’s; gives how many were new here.
 * Of each it takes `rec`, `got` and `read`. Those deleted here stay so.
 */
export function landChat(n: FeatureState, chat: unknown, messages: readonly unknown[]): number {
  if (!isChatKey(chat)) return 0
  const { gone = [] } = keptChat(n, chat)
  return landMessages(n, chat, messages, ({ rec, got, read }) => {
    if (gone.includes(rec.id)) return undefined
    return present({ rec, got, read: Number.isFinite(read) ? read : undefined })
  })
}

/** The same from a backup: messages keep their delivery marks, and those deleted here come back. */
export function landBackup(n: FeatureState, chat: string, messages: readonly unknown[]): number {
  if (!isChatKey(chat)) return 0
  return landMessages(n, chat, messages, ({ owed: _, ...message }) => message)
}

/** A backup was opened: what is still missing of damaged chats is kept aside, and they go on. */
export function mendChats(n: FeatureState) {
  for (const chat of damagedChats(n)) {
    try {
      noteDamaged(n, chat)
      saveChatNow(n, chat, {})
    } catch (error) {
      log(n, 'a damaged chat couldn’t be written', error)
    }
  }
}

function landMessages(
  n: FeatureState,
  chat: string,
  messages: readonly unknown[],
  taken: (message: KeptMessage) => KeptMessage | undefined,
): number {
  const knownIds = new Set(keptChat(n, chat).msgs.map(({ rec }) => rec.id))
  const add: KeptMessage[] = []
  for (const entry of messages) {
    const candidate = keptEntry(entry, n.sw.now())
    const message = candidate && taken(candidate)
    if (!message || knownIds.has(message.rec.id)) continue
    knownIds.add(message.rec.id)
    add.push(message)
  }
  if (add.length > 0) saveChatNow(n, chat, { add })
  return add.length
}
