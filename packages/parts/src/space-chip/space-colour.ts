/** Degrees of hue, from magenta over red and green to teal: nothing in the window is blue. */
const FIRST = 310
const HUES = 240

/** Steps of the golden ratio never come near each other soon, so like seeds get unlike colours. */
const GOLDEN = 0.618_034

/**
 * The colour of a space, from its planet’s seed alone, so that it is the same everywhere. It reads
 * as words on every ground, in both looks.
 */
export function spaceColour(seed: string): string {
  let sum = 0
  for (const letter of seed) sum = (sum * 31 + (letter.codePointAt(0) ?? 0)) >>> 0
  const hue = Math.round(FIRST + ((sum * GOLDEN) % 1) * HUES) % 360
  return `light-dark(oklch(46% 0.1 ${hue}), oklch(78% 0.1 ${hue}))`
}
