import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import sharp from 'sharp'
import { pictureSize, pictureSizeIn } from '#packages/os'

function folderFor(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  return (name: string, content: Buffer | string) => {
    writeFileSync(join(folder, name), content)
    return join(folder, name)
  }
}

const picture = (width: number, height: number, alpha = 1) =>
  sharp({ create: { width, height, channels: 4, background: { r: 9, g: 99, b: 199, alpha } } })

const turned = (orientation: number) => picture(40, 30).withMetadata({ orientation }).jpeg()

for (const [name, file, size] of [
  ['a PNG', picture(300, 7).png(), { w: 300, h: 7 }],
  ['a GIF', picture(300, 7).gif(), { w: 300, h: 7 }],
  ['a lossy WebP', picture(300, 7).webp(), { w: 300, h: 7 }],
  ['a lossless WebP', picture(1024, 3).webp({ lossless: true }), { w: 1024, h: 3 }],
  ['a WebP with more than a picture', picture(300, 7, 0.5).webp(), { w: 300, h: 7 }],
  ['a JPEG', picture(40, 30).jpeg(), { w: 40, h: 30 }],
  ['a JPEG upside down', turned(3), { w: 40, h: 30 }],
  ['a JPEG on its side', turned(6), { w: 30, h: 40 }],
  ['an AVIF, which says it elsewhere', picture(12, 8).avif(), undefined],
] as const) {
  test(`the size of ${name}`, async (t) => {
    const path = folderFor(t)('picture', await file.toBuffer())
    assert.deepEqual(await pictureSize(path), size)
  })
}

test('a picture cut off before its size has none', async (t) => {
  const whole = await picture(40, 30).jpeg().toBuffer()
  const put = folderFor(t)
  for (const length of [0, 3, 12, 60]) {
    assert.equal(await pictureSize(put('cut', whole.subarray(0, length))), undefined)
  }
  // Filling segments push the frame past what is read.
  const filling = Buffer.alloc(65_537)
  filling.writeUInt32BE(0xffe2ffff)
  const far = [whole.subarray(0, 2), ...Array(5).fill(filling), whole.subarray(2)]
  assert.equal(await pictureSize(put('far', Buffer.concat(far))), undefined)
})

for (const [what, bytes] of [
  ['a JPEG whose segments break off', Buffer.from('ffd8ffe00004000000ffc0000008', 'hex')],
  ['a PNG cut short', (await picture(12, 8).png().toBuffer()).subarray(0, 20)],
] as const) {
  test(`${what} has no size`, () => assert.equal(pictureSizeIn(bytes), undefined))
}
