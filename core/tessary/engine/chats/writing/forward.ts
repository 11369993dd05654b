import { badInput, blocked } from '#packages/contracts'
import { isChatKey } from '#packages/contracts/tessary-crypto.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { keptMessage } from '../kept/kept-chats.ts'
import { bytesHere } from '../sending/files-here.ts'
import { say } from './say.ts'
import { noChat, notHere } from './says.ts'

/** Says again, in another chat, what a message says and holds; gives the new one’s id. */
export async function forward(
  n: FeatureState,
  to: string,
  from: unknown,
  id: unknown,
): Promise<string> {
  if (!isChatKey(to) || !isChatKey(from)) throw noChat()
  const record = keptMessage(n, from, id)?.rec
  if (!record) throw notHere()
  if (record.notice) {
    throw badInput('A notice isn’t forwarded: it would go again as your own words.')
  }
  const going = (record.files ?? []).map(({ name, type }, index) => {
    const bytes = bytesHere(n, record.id, index)
    if (bytes) return { name, type, bytes }
    throw blocked('Its files aren’t all on this device yet.', 'Forward it once they have come.')
  })
  return say(n, to, record.words, { going })
}
