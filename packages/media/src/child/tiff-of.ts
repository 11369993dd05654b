import type { Pixels } from './types.ts'

const HEADER = 8
const SHORT = 3
const LONG = 4
const BYTES = 7

/**
 * Pixels as a TIFF, since sharp takes a colour profile with a file only. Without it the photos of
 * iPhones, which have wider colours than screens used to, would look pale.
 */
export function tiffOf({ width, height, rgb }: Pixels, profile?: Uint8Array): Buffer {
  const depths = even(HEADER + rgb.length)
  const icc = depths + 6
  const directory = even(icc + (profile?.length ?? 0))
  // In this order: https://www.itu.int/itudoc/itu-t/com16/tiff-fx/docs/tiff6.pdf
  const entries = [
    [256, LONG, 1, width],
    [257, LONG, 1, height],
    [258, SHORT, 3, depths],
    [259, SHORT, 1, 1], // not packed
    [262, SHORT, 1, 2], // red, green, blue
    [273, LONG, 1, HEADER],
    [277, SHORT, 1, 3],
    [278, LONG, 1, height],
    [279, LONG, 1, rgb.length],
    ...(profile ? [[34_675, BYTES, profile.length, icc]] : []),
  ] as [tag: number, type: number, count: number, value: number][]

  const tiff = Buffer.alloc(directory + 2 + entries.length * 12 + 4)
  tiff.write('II*\0', 'latin1')
  tiff.writeUInt32LE(directory, 4)
  tiff.set(rgb, HEADER)
  for (const sample of [0, 1, 2]) tiff.writeUInt16LE(8, depths + 2 * sample)
  if (profile) tiff.set(profile, icc)
  tiff.writeUInt16LE(entries.length, directory)
  for (const [at, [tag, type, count, value]] of entries.entries()) {
    const entry = directory + 2 + at * 12
    tiff.writeUInt16LE(tag, entry)
    tiff.writeUInt16LE(type, entry + 2)
    tiff.writeUInt32LE(count, entry + 4)
    tiff.writeUInt32LE(value, entry + 8)
  }
  return tiff
}

/** Where something may begin. */
function even(at: number) {
  return at + (at % 2)
}
