import { hashParts } from '../reading/hamming.ts'
import type { LibraryItem } from '../types/item.ts'
import { FEED } from '../types/numbers.ts'

/**
 * What an item looks like, as an arrow of length 1: the closer two point, the more alike the items are.
 *
 * A photo and a video of one thing are told alike too, if less surely. Their greys are made by different
 * programs: with strong colours up to 18 of a fingerprint’s 64 bits differ, a distance of 0.56, where
 * two things that have nothing in common are 1 apart. So they meet in one interest, and only as near
 * copies they may be missed.
 */
export type Print = Float32Array

/** A video’s three fingerprints together, or a picture’s one; undefined until it has any. */
export function printOf({ kind, vhash, phash }: LibraryItem): Print | undefined {
  const hashes = (kind === 'video' && vhash?.split(',')) || (phash ? [phash] : [])
  if (hashes.length === 0) return undefined
  const sum = new Float32Array(FEED.size)
  for (const hash of hashes) {
    for (const [word, bits] of hashParts(hash).entries()) {
      for (let bit = 0; bit < 32; bit++) {
        const at = word * 32 + bit
        sum[at] = (sum[at] ?? 0) + ((bits >>> (31 - bit)) & 1 ? 1 : -1)
      }
    }
  }
  return unit(sum)
}

/** The same direction with a length of 1. */
export function unit(vector: Float32Array): Print {
  const length = Math.sqrt(dot(vector, vector)) || 1
  return vector.map((value) => value / length)
}

/** From 0 for the same to 2 for the opposite. */
export function dist(one: Print, other: Print): number {
  return 1 - dot(one, other)
}

function dot(one: Float32Array, other: Float32Array): number {
  let sum = 0
  for (let at = 0; at < one.length; at++) sum += (one[at] ?? 0) * (other[at] ?? 0)
  return sum
}
