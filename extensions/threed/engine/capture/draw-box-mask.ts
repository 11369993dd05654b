import { pictures } from '#packages/media'
import type { PullSpot } from '../types/model.ts'

type Box = NonNullable<PullSpot['box']>

/** Writes a picture of the photo’s size in which the box is white and all else black. */
export async function drawBoxMask(photo: string, box: Box, file: string, signal: AbortSignal) {
  const { width, height } = await pictures().facts(photo, signal)
  const [x, right] = edges(box[0], box[2], width)
  const [y, bottom] = edges(box[1], box[3], height)
  const thing = `<rect x="${x}" y="${y}" width="${right - x}" height="${bottom - y}" fill="#fff"/>`
  const size = `width="${width}" height="${height}"`
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size}>${thing}</svg>`
  await pictures().write(Buffer.from(svg), file, { onto: '#000000', format: 'png' }, signal)
}

/** In whole pixels, and at least one apart. */
function edges(from: number, to: number, size: number): [from: number, to: number] {
  const start = Math.min(size - 1, Math.round(from * size))
  return [start, Math.max(start + 1, Math.round(to * size))]
}
