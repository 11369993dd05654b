import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { thumbnailOf } from './thumbnail.ts'

test('where the system makes no thumbnails, only pictures of a usual size are read for one', async (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'thumbnail-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const platform = {
    thumbnail: () => Promise.reject(new Error('not on Linux')),
    shrinkPicture: async () => Buffer.from('small'),
  }
  for (const [name, bytes, has] of [
    ['photo.JPG', 1000, true],
    ['film.mkv', 1000, false],
    ['scan.png', 5_000_000_000, false],
  ] as const) {
    const path = join(folder, name)
    writeFileSync(path, '')
    truncateSync(path, bytes)
    assert.equal((await thumbnailOf(platform, path, 96)) !== null, has, name)
  }
})
