import { Ids } from '#packages/store'
import { FEED } from '../types/numbers.ts'
import type { WeighedItem } from '../types/view.ts'
import type { Batch, Offer } from './batch-of.ts'
import { inRandomOrder } from './in-random-order.ts'
import type { Interest } from './interests.ts'
import { dist, type Print } from './print.ts'

/** Of ten items seven are near an interest, two are far from all, and one is any. */
const NEAR = 0.7
const FAR = 0.9

/** How much nearer a strong interest counts, by the logarithm of its weight. */
const PULL = 0.05

/** How many of the passed over are weighed, how much each pushes away, and up to which weight. */
const MOST_PASSED = 20
const PUSH = 0.3
const HEAVIEST = 2

/** What steers the choice. */
export interface Taste {
  liked: readonly Interest[]
  passed: readonly PassedItem[]
}

interface PassedItem {
  print: Print
  w: number
}

/** Fills the batch mostly with what is like the interests. */
export function drawNear(offers: readonly Offer[], taste: Taste, batch: Batch) {
  const scored = offers.map((offer) => ({ ...offer, ...scoresOf(offer.print, taste) }))
  const close = scored.toSorted((one, other) => one.score - other.score).values()
  const different = inRandomOrder(scored.filter(({ remoteness }) => remoteness > FEED.different))
  const anything = inRandomOrder(scored)

  while (!batch.isFull()) {
    const chance = Ids.chance()
    const first = chance < NEAR ? close : chance < FAR ? different : anything
    const next = nextFresh(first, batch) ?? nextFresh(close, batch) ?? nextFresh(anything, batch)
    if (!next) return
    batch.take(next)
  }
}

/** Those passed over whose looks are known, the heaviest first. */
export function passedOver(
  neg: readonly WeighedItem[],
  printFor: (id: string) => Print | undefined,
): PassedItem[] {
  return neg
    .filter(({ w }) => w > 0)
    .toSorted((one, other) => other.w - one.w)
    .slice(0, MOST_PASSED)
    .flatMap(({ id, w }) => {
      const print = printFor(id)
      return print ? [{ print, w: Math.min(HEAVIEST, w) }] : []
    })
}

/** The lower the score, the sooner it is shown. */
function scoresOf(print: Print, { liked, passed }: Taste) {
  let score = Infinity
  let remoteness = Infinity
  for (const { c, w } of liked) {
    const distance = dist(print, c)
    remoteness = Math.min(remoteness, distance)
    score = Math.min(score, distance - PULL * Math.log(1 + w))
  }
  for (const { print: other, w } of passed) {
    const distance = dist(print, other)
    if (distance < FEED.dislike) score += (PUSH * w * (FEED.dislike - distance)) / FEED.dislike
  }
  return { score, remoteness }
}

/** What is passed by isn’t offered by this list again. */
function nextFresh(offers: Iterator<Offer>, batch: Batch): Offer | undefined {
  for (let next = offers.next(); !next.done; next = offers.next()) {
    if (batch.isFresh(next.value)) return next.value
  }
  return undefined
}
