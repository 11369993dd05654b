import assert from 'node:assert/strict'
import { test } from 'node:test'
import sharp from 'sharp'
import { testFolder, writeIn } from '../test-folder.ts'
import { sizeOfFile } from './asset-size.ts'

for (const [svg, w, h] of [
  ['<svg viewBox="0 0 64 32" width="10">', 64, 32],
  ['<?xml version="1.0"?><svg stroke-width="3" width="24.4px" height="24">', 24, 24],
  ['<svg viewBox="none" width=\'5\' height=\'6\'><rect width="9"/>', 5, 6],
  ['<svg><rect width="9" height="9"/>'],
] as const) {
  test(`the size of ${svg}`, (t) => {
    const dir = testFolder(t, { drawing: svg })
    assert.deepEqual(sizeOfFile(`${dir}/drawing`), w && { w, h })
  })
}

test('an upright photo tells its size behind all that a phone added', async (t) => {
  const photo = sharp({ create: { width: 40, height: 30, channels: 3, background: '#0af' } })
  const jpeg = await photo.withMetadata({ orientation: 6 }).jpeg().toBuffer()
  const added = Buffer.alloc(60_000)
  added.set([0xff, 0xe1, (added.length - 2) >> 8, (added.length - 2) & 0xff])
  const dir = testFolder(t)
  const parts = [jpeg.subarray(0, 2), ...Array<Buffer>(6).fill(added), jpeg.subarray(2)]
  writeIn(dir, 'photo.jpg', Buffer.concat(parts))
  assert.deepEqual(sizeOfFile(`${dir}/photo.jpg`), { w: 30, h: 40 })
})
