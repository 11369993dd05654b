import { FEED } from '../types/numbers.ts'
import type { Offer } from './offers-of.ts'
import { dist, type Print } from './print.ts'

export type Batch = ReturnType<typeof batchOf>

/** What the feed shows next, as it is put together beside what was seen a moment ago. */
export function batchOf(size: number, recent: readonly Print[]) {
  const ids = new Set<string>()
  const prints = [...recent]

  /** From the nearest of them all. */
  function distanceOf(print: Print): number {
    return prints.reduce((least, other) => Math.min(least, dist(print, other)), Infinity)
  }

  return {
    ids: () => [...ids],
    isEmpty: () => ids.size === 0,
    isFull: () => ids.size >= size,
    distanceOf,
    /** Neither in it nor like what is, nor like what was seen. */
    isFresh: ({ id, print }: Offer) => !ids.has(id) && distanceOf(print) >= FEED.nearCopy,
    take({ id, print }: { id: string; print?: Print }) {
      ids.add(id)
      if (print) prints.push(print)
    },
  }
}
