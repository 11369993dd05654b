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
          const sign = (word >>> (31 - bit)) & 1 ? 1 : -1
          sum[place] = (sum[place] ?? 0) + (sign * weight) / length
        }
      }
      const size = Math.hypot(...sum) || 1
      for (let byte = 0; byte < BYTES; byte++) {
        const bits = sum.subarray(byte * 8, byte * 8 + 8).map((value) => value / size)
        const values = sums.subarray(byte * 256, byte * 256 + 256)
        values[0] = -bits.reduce((all, bit) => all + bit, 0)
        // Each has one bit more than one before it.
        for (let value = 1; value < 256; value++) {
          const lowest = value & -value
          const bit = bits[Math.clz32(lowest) - 24] ?? 0
          values[value] = (values[value ^ lowest] ?? 0) + 2 * bit
        }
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
