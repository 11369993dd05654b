import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import sharp from 'sharp'
import { ATTACH_BYTES, PHOTO_SIDE } from '#packages/contracts'
import { goingFromPaths, goingOf } from './going.ts'

const noise = (width: number, height: number) =>
  sharp({
    create: {
      width,
      height,
      channels: 3,
      background: 'red',
      noise: { type: 'gaussian', sigma: 30 },
    },
  })

test('a photo goes smaller, under a name that fits it', async () => {
  const photo = await noise(PHOTO_SIDE * 2, 40)
    .png()
    .toBuffer()
  const { name, type, bytes } = await goingOf('lake.view.png', 'image/png', photo)
  const { width, height } = await sharp(bytes).metadata()
  assert.deepEqual(
    { name, type, width, height },
    { name: 'lake.view.jpg', type: 'image/jpeg', width: PHOTO_SIDE, height: 20 },
  )
  assert.equal((await goingOf('  ', 'image/png', photo)).name, 'from this device.jpg')
})

test('what gets no smaller goes as it is', async () => {
  const small = await noise(40, 40).jpeg({ quality: 10 }).toBuffer()
  const broken = Buffer.from('no picture')
  for (const bytes of [small, broken]) {
    const file = { name: 'a.png', type: 'image/png', bytes }
    assert.deepEqual(await goingOf(file.name, file.type, bytes), file)
  }
})

test('files of this device go by their paths', async (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const file = (name: string, size: number) => {
    writeFileSync(join(folder, name), Buffer.alloc(size, 1))
    return join(folder, name)
  }
  const [going] = await goingFromPaths([file('a.pdf', ATTACH_BYTES)])
  assert.deepEqual(
    { name: going?.name, type: going?.type },
    { name: 'a.pdf', type: 'application/pdf' },
  )
  for (const [paths, line] of [
    [[file('b.pdf', ATTACH_BYTES + 1)], /too big/],
    [[file('c.pdf', 0)], /c\.pdf is empty/],
    [[folder], /isn’t on this device any more/],
    [['a.pdf'], /as their places on this device/],
    [Array(7).fill(folder), /Six/],
  ] as const) {
    await assert.rejects(goingFromPaths(paths), line)
  }
})
