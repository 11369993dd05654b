import { STORYBOARD } from '../types/numbers.ts'

/** Levels of grey, of 255, between which a pixel shows something. */
const DARKEST = 16
const LIGHTEST = 239

/**
 * How good a frame is as a still, from 0: the more its neighbouring pixels differ, the sharper it is.
 * Black and white count for nothing, and next to a hard cut two pictures may have run into one.
 */
export function qualityOf(
  pixels: Uint8Array,
  width: number,
  time: number,
  cuts: readonly number[],
): number {
  const levels = greyOf(pixels)
  let differences = 0
  let showing = 0
  for (let at = 0; at < levels.length; at++) {
    const level = levels[at] ?? 0
    const right = (at + 1) % width === 0 ? level : (levels[at + 1] ?? level)
    const below = levels[at + width] ?? level
    differences += Math.abs(right - level) + Math.abs(below - level)
    if (level >= DARKEST && level <= LIGHTEST) showing++
  }
  const isNearCut = cuts.some((cut) => Math.abs(cut - time) <= STORYBOARD.nearCut)
  const quality = (differences / levels.length) * (showing / levels.length)
  return isNearCut ? quality / 2 : quality
}

/** As bright as people see red, green and blue. */
function greyOf(pixels: Uint8Array): Float32Array {
  const levels = new Float32Array(pixels.length / 3)
  for (let at = 0; at < levels.length; at++) {
    const red = pixels[at * 3] ?? 0
    const green = pixels[at * 3 + 1] ?? 0
    const blue = pixels[at * 3 + 2] ?? 0
    levels[at] = 0.299 * red + 0.587 * green + 0.114 * blue
  }
  return levels
}
