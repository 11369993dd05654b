import { log } from '../../device/told.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'
import { CHATS, removeChatFile } from './chat-file.ts'
import { dropHeld, keptChat } from './kept-chats.ts'
import { dropUnsaved } from './save-chat.ts'

/**
 * Sets a chat aside that was left here under that handle, with no friend’s record: whoever comes now
 * would go on with it as if they were the same person. Nothing of it is lost.
 */
export function setAsideFormer(n: FeatureState, { handle, root, head }: Friend) {
  const chat = keptChat(n, handle)
  const theirs = new Set([root, ...head.devices.map(({ id }) => id)])
  if (chat.msgs.length === 0 || chat.msgs.some(({ rec }) => theirs.has(rec.device))) return
  n.h.files.own().writeJson(`${CHATS}/${handle}.former-${n.sw.now()}`, chat)
  dropUnsaved(n, handle)
  removeChatFile(n, handle)
  dropHeld(n, handle)
  log(n, 'a chat of somebody who had that handle before was set aside')
}
