import { FEED } from '../types/numbers.ts'
import type { Print } from './print.ts'

/** The middle of some prints, the heavier ones nearer to it. */
export interface Centre {
  /** Counts one more in. */
  add(print: Print, weight: number): void
  /** From 0 for the same to 2 for the opposite. */
  distanceTo(print: Print): number
}

const BYTES = FEED.size / 8

export function centre(): Centre {
  const sum = new Float64Array(FEED.size)
  /** What each value of each byte of a fingerprint adds up to: eight look-ups for 64 bits. */
  const sums = new Float64Array(BYTES * 256)

  return {
    add({ words, length }, weight) {
      for (const [at, word] of words.entries()) {
        for (let bit = 0; bit < 32; bit++) {
          const place = (at % 2) * 32 + bit
          sum[place] = (sum[place] ?? 0) + (signOf(word, 31 - bit) * weight) / length
        }
      }
      const size = Math.hypot(...sum) || 1
      for (let at = 0; at < sums.length; at++) {
        const bits = sum.subarray((at >> 8) * 8, (at >> 8) * 8 + 8)
        sums[at] = bits.reduce((all, value, bit) => all + signOf(at, 7 - bit) * value, 0) / size
      }
    },
    distanceTo({ words, length }) {
      let all = 0
      for (let at = 0; at < words.length; at++) {
        const word = words[at] ?? 0
        for (let byte = 0; byte < 4; byte++) {
          const value = (word >>> (24 - 8 * byte)) & 255
          all += sums[((at % 2) * 4 + byte) * 256 + value] ?? 0
        }
      }
      return 1 - all / length
    },
  }
}

function signOf(word: number, bit: number): number {
  return (word >>> bit) & 1 ? 1 : -1
}
