import { isChatKey } from '#packages/contracts/tessary-crypto.ts'
import { changed, log } from '../../device/told.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { endWait } from '../coming/waits.ts'
import { keptMessage } from '../kept/kept-chats.ts'
import { saveChatNow } from '../kept/save-chat.ts'
import { removeFiles } from '../sending/files-here.ts'
import { noChat, notHere } from './says.ts'

/** Deletes a message on this device, for good; other devices keep their copies. */
export function forgetMessage(n: FeatureState, chat: string, id: unknown) {
  if (!isChatKey(chat)) throw noChat()
  const message = keptMessage(n, chat, id)
  if (!message) throw notHere()
  const messageId = message.rec.id
  saveChatNow(n, chat, { gone: messageId })
  endWait(n, messageId)
  removeFiles(n, messageId)
  log(n, 'a message was deleted on this device')
  changed(n)
}
