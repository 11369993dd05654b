import { messageOf } from '#packages/contracts'
import { threed } from '../models/threed.ts'
import { cardPicture } from '../painter/card-picture.ts'

/** Has the picture drawn that a model is listed by, in the background: it is a model without one, too. */
export function drawCard(id: string) {
  const { e, closed } = threed()
  cardPicture(id).catch((error) => {
    if (!closed.aborted) e.log(`threed: no card picture for ${id}: ${messageOf(error)}`)
  })
}
