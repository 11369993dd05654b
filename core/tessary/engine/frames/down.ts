import { type Dropped, isDropped, isFrame, isPairNews, isPresence } from '#packages/contracts'
import { changed } from '../device/told.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { offNow } from './heard.ts'
import { presenceSoon, takePresence } from './presence.ts'
import { routeFrame } from './route-frame.ts'
import { count } from './send.ts'
import { sendAgainLater } from './send-again.ts'
import { sessionsOf } from './sessions.ts'

/** Sorts one message that the relay sent. */
export async function down(n: FeatureState, message: unknown) {
  if (isPresence(message)) return presenceSoon(n, message.presence, message.on)
  // What comes after it may rest on it.
  takePresence(n)
  if (isPairNews(message)) return n.on.pairNews(message)
  if (isDropped(message)) return takeDropped(n, message)
  if (isFrame(message)) return routeFrame(n, message)
  count(n, 'shape')
}

/** A frame of this device didn’t arrive, and maybe others that hung on it. */
function takeDropped(n: FeatureState, { dropped: number, reason }: Dropped) {
  const { peer, nums } = sessionsOf(n).dropped(number, reason)
  for (const lost of nums) n.on.droppedFrame(lost)
  if (peer && reason === 'off') {
    offNow(n, peer)
    n.on.answersOff(peer)
    changed(n)
  }
  if (peer && reason === 'rate') sendAgainLater(n, peer)
  count(n, 'dropped')
}
