import { FEED } from '../types/numbers.ts'
import type { Batch, Offer } from './batch-of.ts'
import { inRandomOrder } from './in-random-order.ts'
import { dist } from './print.ts'

/** Items that are compared with one another. */
const SAMPLE = 400

interface Rival {
  offer: Offer
  /** From the nearest that was taken or seen. */
  distance: number
}

/** While nothing is liked: fills the batch with what differs most. */
export function spreadOut(offers: readonly Offer[], batch: Batch) {
  const rivals = inRandomOrder(offers)
    .take(SAMPLE)
    .map((offer): Rival => ({ offer, distance: batch.distanceOf(offer.print) }))
    .toArray()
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
