/**
 * The colour of a space, from its planet’s seed alone, so that it is the same everywhere. It reads
 * as words on every ground, in both looks. No two neighbours in this list are told apart by
 * lightness, and none is blue.
 */
const HUES = [15, 45, 70, 95, 125, 150, 175, 315, 340]

export function spaceColour(seed: string): string {
  let sum = 0
  for (const letter of seed) sum = (sum * 31 + (letter.codePointAt(0) ?? 0)) >>> 0
  const hue = HUES[sum % HUES.length]
  return `light-dark(oklch(46% 0.1 ${hue}), oklch(78% 0.1 ${hue}))`
}
