import assert from 'node:assert/strict'
import { test } from 'node:test'
import sharp from 'sharp'
import { testFolder, writeIn } from '../test-folder.ts'
import { pictureSize, sizeOfFile } from './picture-size.ts'

const drawn = sharp({ create: { width: 12, height: 8, channels: 4, background: '#0af8' } })

function webp(chunk: string, at: number, size: number[]) {
  const bytes = Buffer.alloc(32)
  bytes.write('RIFF')
  bytes.write('WEBP', 8)
  bytes.write(chunk, 12)
  bytes.set(size, at)
  return bytes
}

for (const [what, bytes, size] of [
  ['a PNG', await drawn.png().toBuffer(), { w: 12, h: 8 }],
  ['a GIF', await drawn.gif().toBuffer(), { w: 12, h: 8 }],
  ['a JPEG', await drawn.jpeg().toBuffer(), { w: 12, h: 8 }],
  ['a lossy WebP', await drawn.removeAlpha().webp().toBuffer(), { w: 12, h: 8 }],
  ['a lossless WebP', webp('VP8L', 21, [0x0b, 0xc0, 0x01, 0x10]), { w: 12, h: 8 }],
  ['an extended WebP', webp('VP8X', 24, [11, 0, 0, 7, 0, 0]), { w: 12, h: 8 }],
  ['an AVIF, which says it elsewhere', await drawn.avif().toBuffer(), undefined],
  [
    'a JPEG whose segments break off',
    Buffer.from('ffd8ffe00004000000ffc0000008', 'hex'),
    undefined,
  ],
  ['a PNG cut short', (await drawn.png().toBuffer()).subarray(0, 20), undefined],
] as const) {
  test(`the size of ${what}`, () => assert.deepEqual(pictureSize(bytes), size))
}

for (const [svg, w, h] of [
  ['<svg viewBox="0 0 64 32" width="10">', 64, 32],
  ['<?xml version="1.0"?><svg stroke-width="3" width="24.4px" height="24">', 24, 24],
  ['<svg viewBox="none" width=\'5\' height=\'6\'><rect width="9"/>', 5, 6],
  ['<svg><rect width="9" height="9"/>'],
] as const) {
  test(`the size of ${svg}`, () => {
    assert.deepEqual(pictureSize(Buffer.from(svg)), w && { w, h })
  })
}

test('a JPEG tells its size behind all that a phone added', async (t) => {
  const jpeg = await drawn.jpeg().toBuffer()
  const added = Buffer.alloc(60_000)
  added.set([0xff, 0xe1, (added.length - 2) >> 8, (added.length - 2) & 0xff])
  const dir = testFolder(t)
  const parts = [jpeg.subarray(0, 2), ...Array<Buffer>(6).fill(added), jpeg.subarray(2)]
  writeIn(dir, 'photo.jpg', Buffer.concat(parts))
  assert.deepEqual(sizeOfFile(`${dir}/photo.jpg`), { w: 12, h: 8 })
})
