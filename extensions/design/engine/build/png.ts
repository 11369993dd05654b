import { crc32, deflateSync, inflateSync } from 'node:zlib'

/*
 * As much of PNG as cutting a picture into parts needs: https://www.w3.org/TR/png-3/
 * Nothing here waits, and a tall picture unpacks to 70 MB: the engine calls `cutPng`.
 */

const SIGNATURE = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10])

/** Bytes of a pixel, by colour type, at 8 bits a channel. */
const CHANNELS: Readonly<Record<number, number>> = { 0: 1, 2: 3, 3: 1, 4: 2, 6: 4 }
const RGBA = 6

/** By filter type, from the bytes on the left, above, and above on the left. */
const FORETOLD: Readonly<Record<number, (left: number, up: number, corner: number) => number>> = {
  1: (left) => left,
  2: (_, up) => up,
  3: (left, up) => (left + up) >> 1,
  4: nearest,
}

export interface PngChunk {
  type: string
  data: Uint8Array
}

/** A picture’s height in pixels; undefined when it is no PNG. */
export function pngHeight(png: Buffer): number | undefined {
  return png.length >= 24 && png.subarray(0, 8).equals(SIGNATURE) ? png.readUInt32BE(20) : undefined
}

/** The picture in parts of equal height, or whole when it is none that can be cut. */
export function pngParts(png: Buffer, max: number): Buffer[] {
  const height = pngHeight(png)
  if (height === undefined || height <= max) return [png]
  const chunks = [...chunksOf(png)]
  const header = Buffer.from(chunks.find(({ type }) => type === 'IHDR')?.data ?? [])
  const [depth, colour = RGBA, , , interlaced] = header.subarray(8)
  const channels = CHANNELS[colour]
  if (depth !== 8 || interlaced || !channels) return [png]

  const width = header.readUInt32BE(0)
  const row = width * channels
  const data = chunks.flatMap(({ type, data }) => (type === 'IDAT' ? [data] : []))
  const size = height * (row + 1)
  const packed = inflateSync(Buffer.concat(data), { maxOutputLength: size })
  if (packed.length < size) throw new Error(`the picture ends after ${packed.length} bytes`)

  const raw = unfiltered(packed, row, channels)
  const extra = chunks.filter(({ type }) => type === 'PLTE' || type === 'tRNS')
  const rows = Math.ceil(height / Math.ceil(height / max))
  const parts: Buffer[] = []
  for (let top = 0; top < height; top += rows) {
    const some = raw.subarray(top * row, (top + rows) * row)
    parts.push(encodePng(width, some.length / row, some, { colour, extra }))
  }
  return parts
}

/** A picture from the bytes of its pixels, row by row. `extra` goes before them. */
export function encodePng(
  width: number,
  height: number,
  raw: Uint8Array,
  { colour = RGBA, extra = [] }: { colour?: number; extra?: PngChunk[] } = {},
): Buffer {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([8, colour], 8)

  const row = width * (CHANNELS[colour] ?? 4)
  const rows = Buffer.alloc(height * (row + 1))
  for (let y = 0; y < height; y++) {
    rows.set(raw.subarray(y * row, (y + 1) * row), y * (row + 1) + 1)
  }
  const chunks = [
    { type: 'IHDR', data: header },
    ...extra,
    { type: 'IDAT', data: deflateSync(rows) },
    { type: 'IEND', data: Buffer.alloc(0) },
  ]
  return Buffer.concat([SIGNATURE, ...chunks.map(chunkBytes)])
}

function* chunksOf(png: Buffer): Generator<PngChunk> {
  for (let at = SIGNATURE.length; at + 8 <= png.length; ) {
    const end = at + 8 + png.readUInt32BE(at)
    yield { type: png.toString('latin1', at + 4, at + 8), data: png.subarray(at + 8, end) }
    // Behind the data stands its checksum.
    at = end + 4
  }
}

function chunkBytes({ type, data }: PngChunk): Buffer {
  const chunk = Buffer.alloc(data.length + 12)
  chunk.writeUInt32BE(data.length, 0)
  chunk.write(type, 4, 'latin1')
  chunk.set(data, 8)
  chunk.writeUInt32BE(crc32(chunk.subarray(4, -4)), chunk.length - 4)
  return chunk
}

/** The pixels’ own bytes. Each row says first how it differs from what is left of and above it. */
function unfiltered(packed: Buffer, row: number, channels: number): Buffer {
  const raw = Buffer.alloc((packed.length / (row + 1)) * row)
  // With one empty pixel before them, so that the first has something on its left.
  let above = new Uint8Array(channels + row)
  let line = new Uint8Array(channels + row)
  for (let from = 0, to = 0; to < raw.length; from += row + 1, to += row) {
    line.set(packed.subarray(from + 1, from + 1 + row), channels)
    addForetold(packed[from], line, above, channels)
    raw.set(line.subarray(channels), to)
    ;[line, above] = [above, line]
  }
  return raw
}

/** Adds to each byte what its neighbours foretell of it; sums wrap at 256. */
function addForetold(
  filter: number | undefined,
  line: Uint8Array,
  above: Uint8Array,
  channels: number,
) {
  const foretell = filter && FORETOLD[filter]
  if (!foretell) return
  for (let x = channels; x < line.length; x++) {
    const corner = x - channels
    line[x] = (line[x] ?? 0) + foretell(line[corner] ?? 0, above[x] ?? 0, above[corner] ?? 0)
  }
}

/** Of the three, the one nearest to left + up − corner; of equally near ones the first. */
function nearest(left: number, up: number, corner: number): number {
  const toLeft = Math.abs(up - corner)
  const toUp = Math.abs(left - corner)
  const toCorner = Math.abs(left + up - 2 * corner)
  if (toLeft <= toUp && toLeft <= toCorner) return left
  return toUp <= toCorner ? up : corner
}
