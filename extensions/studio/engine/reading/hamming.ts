/* Apart from how fingerprints are made, so that a thread can compare them without loading all that. */

/** In how many of their 64 bits two fingerprints differ. */
export function hamming(one: string, other: string): number {
  const [high, low] = hashParts(one)
  const [otherHigh, otherLow] = hashParts(other)
  return bitsIn(high ^ otherHigh) + bitsIn(low ^ otherLow)
}

/** A fingerprint as two words of 32 bits, for whoever compares thousands. */
export function hashParts(hash: string): [number, number] {
  return [Number.parseInt(hash.slice(0, 8), 16), Number.parseInt(hash.slice(8, 16), 16)]
}

/** How many bits of a word are set: in pairs, in fours, in bytes, then all together. */
export function bitsIn(word: number): number {
  const pairs = word - ((word >>> 1) & 0x55555555)
  const fours = (pairs & 0x33333333) + ((pairs >>> 2) & 0x33333333)
  return Math.imul((fours + (fours >>> 4)) & 0x0f0f0f0f, 0x01010101) >>> 24
}
