import { FEED } from '../types/numbers.ts'
import { type Centre, centre } from './centre.ts'
import type { WeighedPrint } from './offers-of.ts'
import type { Print } from './print.ts'

const MOST_INTERESTS = 3

/** Liked items that look alike. */
export interface Interest {
  centre: Centre
  /** Their weights together. */
  weight: number
}

/** Gathers what the person warmed to, which comes with the dearest first. */
export function interests(liked: readonly WeighedPrint[]): Interest[] {
  const gathered: Interest[] = []
  for (const { print, w } of liked) {
    const interest = interestFor(print, gathered)
    interest.centre.add(print, w)
    interest.weight += w
  }
  return gathered
}

/** The nearest one, or a new one where none is near and there is room. */
function interestFor(print: Print, gathered: Interest[]): Interest {
  let nearest: Interest | undefined
  let least = Number.POSITIVE_INFINITY
  for (const interest of gathered) {
    const distance = interest.centre.distanceTo(print)
    if (distance < least) {
      nearest = interest
      least = distance
    }
  }
  const isFull = gathered.length >= MOST_INTERESTS
  if (nearest && (isFull || least < FEED.sameInterest)) return nearest
  const interest = { centre: centre(), weight: 0 }
  gathered.push(interest)
  return interest
}
