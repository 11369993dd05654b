import type { LibraryItem } from '../types/item.ts'
import { FEED } from '../types/numbers.ts'
import type { Batch } from './batch-of.ts'
import { inRandomOrder } from './in-random-order.ts'
import { type Offer, offersOf } from './offers-of.ts'
import { dist } from './print.ts'

/** Items that are compared with one another. */
const SAMPLE = 400

interface Rival {
  offer: Offer
  /** From the nearest that was taken or seen. */
  distance: number
}

/** While nothing is liked: fills the batch with what differs most. */
export function spreadOut(items: readonly LibraryItem[], batch: Batch) {
  const sample = offersOf(inRandomOrder(items).take(SAMPLE).toArray())
  const rivals = sample.map((offer): Rival => {
    return { offer, distance: batch.distanceOf(offer.print) }
  })
  let next = batch.isEmpty() ? rivals[0] : farthest(rivals)
  while (next && !batch.isFull()) {
    const { offer } = next
    batch.take(offer)
    for (const rival of rivals) {
      rival.distance = Math.min(rival.distance, dist(rival.offer.print, offer.print))
    }
    next = farthest(rivals)
  }
}

/** One that was taken is a near copy of itself. */
function farthest(rivals: readonly Rival[]): Rival | undefined {
  let winner: Rival | undefined
  for (const rival of rivals) {
    if (rival.distance >= FEED.nearCopy && rival.distance > (winner?.distance ?? 0)) winner = rival
  }
  return winner
}
