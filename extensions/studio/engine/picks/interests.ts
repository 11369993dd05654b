import { FEED } from '../types/numbers.ts'
import type { WeighedItem } from '../types/view.ts'
import { dist, type Print, unit } from './print.ts'

const MOST_INTERESTS = 3

/** Liked items that look alike. */
export interface Interest {
  /** Their prints, each times its weight. */
  sum: Float32Array
  /** Their weights together. */
  w: number
  /** The direction of the sum. */
  c: Print
}

/** Gathers what the person warmed to, the dearest first. */
export function interests(
  liked: readonly WeighedItem[],
  prints: ReadonlyMap<string, Print | undefined>,
): Interest[] {
  const gathered: Interest[] = []
  for (const { id, w } of liked.toSorted((one, other) => other.w - one.w)) {
    const print = prints.get(id)
    if (!print || w <= 0) continue
    const interest = interestFor(print, gathered)
    interest.sum = interest.sum.map((value, at) => value + w * (print[at] ?? 0))
    interest.w += w
    interest.c = unit(interest.sum)
  }
  return gathered
}

/** The nearest one, or a new one where none is near and there is room. */
function interestFor(print: Print, gathered: Interest[]): Interest {
  let nearest: Interest | undefined
  for (const interest of gathered) {
    if (!nearest || dist(interest.c, print) < dist(nearest.c, print)) nearest = interest
  }
  const isFull = gathered.length >= MOST_INTERESTS
  if (nearest && (isFull || dist(nearest.c, print) < FEED.sameInterest)) return nearest
  const interest = { sum: new Float32Array(print.length), w: 0, c: print }
  gathered.push(interest)
  return interest
}
