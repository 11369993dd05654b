import { badInput } from '#packages/contracts'
import {
  isChatKey,
  isEmoji,
  isReaction,
  reactionAfter,
} from '#packages/contracts/tessary-crypto.ts'
import { secretOf } from '../../device/key.ts'
import { log } from '../../device/told.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { keptMessage, messagesOf } from '../kept/kept-chats.ts'
import { audienceOf } from './audience.ts'
import { deliver } from './deliver.ts'
import { noChat, notInChat } from './says.ts'
import { signMessage, writerHere } from './writer.ts'

/** Reacts to someone else’s message; the emoji that stands there is taken back. Gives its id. */
export async function react(
  n: FeatureState,
  chat: string,
  id: unknown,
  emoji: unknown,
): Promise<string> {
  const me = writerHere(n, await secretOf(n))
  if (!isChatKey(chat) || chat === 'self') throw noChat()
  if (!isEmoji(emoji)) throw badInput('That isn’t an emoji.')
  const target = keptMessage(n, chat, id)?.rec
  if (!target || isReaction(target)) throw notInChat()
  if (target.from === me.handle) throw badInput('You react to someone else’s message.')
  const audience = audienceOf(n, me.handle, chat, 'computer')

  const records = messagesOf(n, chat).map(({ rec }) => rec)
  const next = reactionAfter(records, me.handle, target.id, emoji)
  const record = signMessage(n, me, audience, 'computer', { react: { id: target.id, emoji: next } })
  deliver(n, chat, record, audience)
  log(n, next ? 'a reaction was sent' : 'a reaction was taken back')
  return record.id
}
