import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { pictures } from '#packages/media'
import type { MediaWork } from '../types/job.ts'
import { firstWay } from './first-way.ts'
import { GREY_SIDE, greyFrame } from './grey-frame.ts'

/** A fingerprint has a bit for each of the 8 × 8 lowest frequencies. */
const FREQUENCIES = [0, 1, 2, 3, 4, 5, 6, 7]

const COSINES = FREQUENCIES.map((u) =>
  Array.from({ length: GREY_SIDE }, (_, x) =>
    Math.cos(((2 * x + 1) * u * Math.PI) / (2 * GREY_SIDE)),
  ),
)

/** Of 32 × 32 levels of grey, row by row: 16 hexadecimal digits. */
export function phashFromPixels(pixels: Uint8Array): string {
  const rows = Array.from({ length: GREY_SIDE }, (_, y) => {
    const row = pixels.subarray(y * GREY_SIDE, (y + 1) * GREY_SIDE)
    return COSINES.map((cosines) => sum(cosines, (cosine, x) => cosine * (row[x] ?? 0)))
  })
  const strengths = COSINES.flatMap((cosines) =>
    FREQUENCIES.map((u) => sum(cosines, (cosine, y) => cosine * (rows[y]?.[u] ?? 0))),
  )
  // The first one is the picture’s brightness. It counts in the bits alone.
  const middle = medianOf(strengths.slice(1))
  const bits = strengths.map((strength) => (strength > middle ? '1' : '0')).join('')
  return bits.replace(/..../g, (four) => Number.parseInt(four, 2).toString(16))
}

/** From its thumbnail it comes out the same within 2 bits, and much sooner. */
export async function imagePhash(file: string, work: MediaWork = {}): Promise<string> {
  const size = { width: GREY_SIDE, height: GREY_SIDE }
  const pixels = await firstWay(work.signal, [
    () => pictures().grey(file, size, work.signal),
    () => greyFrame(file, 0, work),
  ])
  return phashFromPixels(pixels)
}

/** Those at a tenth, the half and nine tenths of a video. */
export async function videoHashes(
  file: string,
  seconds: number,
  work: MediaWork = {},
): Promise<[string, string, string]> {
  const hashAt = async (share: number) =>
    phashFromPixels(await greyFrame(file, Math.max(0, seconds * share), work))
  return [await hashAt(0.1), await hashAt(0.5), await hashAt(0.9)]
}

/** Of the whole file, in hexadecimal digits. */
export async function sha256(file: string, work: MediaWork = {}): Promise<string> {
  const { size } = await stat(file)
  const digest = createHash('sha256')
  let read = 0
  for await (const piece of createReadStream(file, { signal: work.signal })) {
    digest.update(piece)
    read += piece.length
    work.progress?.(Math.min(1, read / size))
  }
  return digest.digest('hex')
}

function sum(cosines: number[], of: (cosine: number, at: number) => number) {
  return cosines.reduce((total, cosine, at) => total + of(cosine, at), 0)
}

/** Of an odd count of numbers: the mean of the middle one and the next. */
function medianOf(numbers: number[]) {
  const sorted = numbers.toSorted((one, other) => one - other)
  const middle = sorted.length >> 1
  return ((sorted[middle] ?? 0) + (sorted[middle + 1] ?? 0)) / 2
}
