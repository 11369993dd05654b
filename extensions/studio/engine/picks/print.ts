import { bitsIn, hashParts } from '../reading/hamming.ts'
import type { LibraryItem } from '../types/item.ts'

/**
 * What an item looks like: an arrow with a 1 or a -1 for each bit of its fingerprint, or for a video the
 * sum of its three. The closer two arrows point, the more alike the items are. It stays as bits, which are
 * compared thirty times as fast: a feed looks at fifty thousand items.
 *
 * A photo and a video of one thing are told alike too, if less surely. Their greys are made by different
 * programs: with strong colours up to 18 of 64 bits differ, a distance of 0.56, where two things that
 * have nothing in common are 1 apart. So they meet in one interest, and only near copies may be missed.
 */
export interface Print {
  /** Two of 32 bits for each fingerprint. */
  words: readonly number[]
  /** The arrow’s. */
  length: number
}

/** Undefined until the item has a fingerprint. */
export function printOf({ kind, vhash, phash }: LibraryItem): Print | undefined {
  if (kind === 'video' && vhash) {
    const words = vhash.split(',').flatMap(hashParts)
    return { words, length: Math.sqrt(dot(words, words)) }
  }
  return phash ? { words: hashParts(phash), length: 8 } : undefined
}

/** From 0 for the same to 2 for the opposite. */
export function dist(one: Print, other: Print): number {
  return 1 - dot(one.words, other.words) / (one.length * other.length)
}

/** Of each two fingerprints: the bits that agree less those that differ. */
function dot(one: readonly number[], other: readonly number[]): number {
  let sum = 0
  for (let at = 0; at < one.length; at += 2) {
    for (let beside = 0; beside < other.length; beside += 2) {
      const high = (one[at] ?? 0) ^ (other[beside] ?? 0)
      const low = (one[at + 1] ?? 0) ^ (other[beside + 1] ?? 0)
      sum += 64 - 2 * (bitsIn(high) + bitsIn(low))
    }
  }
  return sum
}
