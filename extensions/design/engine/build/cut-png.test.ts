import assert from 'node:assert/strict'
import { test } from 'node:test'
import { deflateSync, inflateSync } from 'node:zlib'
import { cutPng } from './cut-png.ts'
import { encodePng, type PngChunk } from './png.ts'

const GREY = 0
const PALETTE = 3

/** Rows that differ from those beside them, so that each kind of filter has work to do. */
function pixels(row: number, height: number) {
  return Buffer.from(
    Array.from({ length: row * height }, (_, at) => (at * at * 31 + (at >> 3)) % 251),
  )
}

/** The same rows as other programs write them: the filters 0 to 4 in turn. */
function filtered(raw: Buffer, row: number, channels: number) {
  const at = (x: number, y: number) => (x < 0 || y < 0 ? 0 : (raw[y * row + x] ?? 0))
  return Buffer.from(
    Array.from({ length: raw.length / row }, (_, y) => [
      y % 5,
      ...Array.from({ length: row }, (_, x) => {
        const [left, up, corner] = [at(x - channels, y), at(x, y - 1), at(x - channels, y - 1)]
        const guess = left + up - corner
        const near = [left, up, corner].sort((a, b) => Math.abs(guess - a) - Math.abs(guess - b))
        return at(x, y) - ([0, left, up, Math.floor((left + up) / 2), near[0]][y % 5] ?? 0)
      }),
    ]).flat(),
  )
}

/** A PNG’s chunks by their type, and its rows without their filter bytes. */
function read(png: Buffer) {
  const chunks = new Map<string, Buffer>()
  for (let at = 8; at < png.length; at += png.readUInt32BE(at) + 12) {
    const data = png.subarray(at + 8, at + 8 + png.readUInt32BE(at))
    chunks.set(png.toString('latin1', at + 4, at + 8), data)
  }
  const height = png.readUInt32BE(20)
  const packed = inflateSync(chunks.get('IDAT') ?? '')
  const row = packed.length / height
  const rows = Array.from({ length: height }, (_, y) => packed.subarray(y * row + 1, (y + 1) * row))
  return { height, chunks, raw: Buffer.concat(rows) }
}

/** The picture with other image data, as the program that made it packed it. */
function packedAs(png: Buffer, data: Buffer) {
  const at = png.indexOf('IDAT') - 4
  const packed = deflateSync(data)
  const length = Buffer.alloc(4)
  length.writeUInt32BE(packed.length)
  const end = png.subarray(-12)
  return Buffer.concat([
    png.subarray(0, at),
    length,
    Buffer.from('IDAT'),
    packed,
    Buffer.alloc(4),
    end,
  ])
}

for (const [colour, channels] of [
  [2, 3],
  [6, 4],
] as const) {
  test(`a tall picture of colour type ${colour} is cut without changing a pixel`, async () => {
    const raw = pixels(2 * channels, 3500)
    const png = packedAs(encodePng(2, 3500, raw, { colour }), filtered(raw, 2 * channels, channels))
    const parts = (await cutPng(png)).map(read)
    assert.deepEqual(
      parts.map(({ height }) => height),
      [1167, 1167, 1166],
    )
    assert.ok(Buffer.concat(parts.map((part) => part.raw)).equals(raw))
  })
}

test('every part keeps the palette', async () => {
  const extra: PngChunk[] = [
    { type: 'PLTE', data: Buffer.from('abcdef') },
    { type: 'tRNS', data: Buffer.from([9]) },
  ]
  const parts = await cutPng(encodePng(1, 5, Buffer.alloc(5), { colour: PALETTE, extra }), 3)
  assert.deepEqual(
    parts.map((part) => [...read(part).chunks.keys()]),
    Array(2).fill(['IHDR', 'PLTE', 'tRNS', 'IDAT', 'IEND']),
  )
})

test('what is low enough or can’t be cut stays whole', async () => {
  const low = encodePng(1, 1600, Buffer.alloc(1600), { colour: GREY })
  const interlaced = encodePng(1, 1601, Buffer.alloc(1601), { colour: GREY })
  interlaced[28] = 1
  const cutOff = encodePng(1, 1601, Buffer.alloc(1601), { colour: GREY }).subarray(0, 60)
  for (const picture of [low, interlaced, cutOff, Buffer.from('GIF89a and so on, up to its end')]) {
    assert.deepEqual(await cutPng(picture), [picture])
  }
})
