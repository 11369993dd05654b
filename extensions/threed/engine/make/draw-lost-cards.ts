import { allModels } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import { drawCard } from './draw-card.ts'

const DAY_MS = 86_400_000
/** Each takes Chrome a second or more. */
const MOST = 20

/**
 * Draws the cards of new models again: the app may have ended right after one was made, or its disk was
 * full. One that can’t be drawn isn’t tried for ever.
 */
export function drawLostCards() {
  const since = threed().e.store.now() - DAY_MS
  const lost = allModels().filter(
    ({ state, current, card, at }) => state === 'ready' && current > 0 && !card && at > since,
  )
  for (const { id } of lost.slice(0, MOST)) drawCard(id)
}
