import type { PlaySession } from '../../types/play.ts'
import { announceNow } from './announce.ts'
import { listenForAsk } from './asks.ts'
import { settleHeld, typeHeld } from './held-lines.ts'
import { tellWaiters } from './waits.ts'

/** Has a card’s screen or blocks take what its program printed, and then whoever waited for that. */
export function takeOutput(session: PlaySession, text: string): void {
  const { term, blocks } = session
  if (term) {
    term.feed(text)
    tellWaiters(session)
    return
  }
  const going = blocks.goingNow()
  blocks.asking(false)
  session.editorReady = false
  blocks.feed(text)
  const hasEnded = going && going.n > 0 && blocks.goingNow() !== going
  typeHeld(session)
  settleHeld(session)
  listenForAsk(session)
  tellWaiters(session)
  if (hasEnded) announceNow(session)
}
