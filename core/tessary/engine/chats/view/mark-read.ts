import { isChatKey } from '#packages/contracts/tessary-crypto.ts'
import { deviceOf } from '../../device/records.ts'
import { changed } from '../../device/told.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { tellRead } from '../coming/acknowledge.ts'
import { messagesOf } from '../kept/kept-chats.ts'
import { saveChatSoon } from '../kept/save-chat.ts'
import { noChat } from '../writing/says.ts'

/** The person read all messages of a chat on this device. */
export function markRead(n: FeatureState, chat: string) {
  if (!isChatKey(chat)) throw noChat()
  const ownId = deviceOf(n)?.id
  const unread = messagesOf(n, chat).filter(
    ({ rec, read }) => read === undefined && rec.device !== ownId,
  )
  if (unread.length === 0) return
  const now = n.sw.now()
  saveChatSoon(n, chat, { change: unread.map((message) => ({ ...message, read: now })) })
  tellRead(
    n,
    chat,
    unread.map(({ rec }) => rec),
  )
  changed(n)
}
