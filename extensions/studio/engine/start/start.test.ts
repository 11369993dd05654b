import assert from 'node:assert/strict'
import { existsSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { test } from 'node:test'
import { insertItem } from '../library/insert-item.ts'
import { library } from '../library/library.ts'
import { absOf } from '../state/paths.ts'
import { studio } from '../state/studio.ts'
import { testMedia } from '../test-media.ts'
import type { ItemKind } from '../types/item.ts'
import { clearLeftovers } from './clear-leftovers.ts'

const APP = join(import.meta.dirname, '../..')

function itemAt(path: string, kind: ItemKind) {
  mkdirSync(dirname(absOf(path)), { recursive: true })
  writeFileSync(absOf(path), path)
  return insertItem(path, kind, { probed: true, dated: true, hashed: true, thumb: 1 }).id
}

test('Studio takes what is handed to it from the Library, and trashes what is deleted elsewhere', async (t) => {
  const { e, here } = await testMedia(t, APP)
  await here(async () => {
    const photo = itemAt('Beach.jpg', 'image')
    const video = itemAt('Sea.mp4', 'video')
    const use = (id: string) => e.things.use(`studio:${id}`, 'studio')
    assert.deepEqual(await use(photo), {
      said: 'Ready in Make: a video from Beach',
      open: `#/studio/make/from/${photo}`,
    })
    assert.equal((await use(video))?.open, `#/studio/item/${video}/edit`)
    const other = { app: 'design', kind: 'design', title: 'Shop', open: '#/design' }
    e.things.add({ ...other, id: `design:${photo}` })
    assert.deepEqual(await e.things.use(`design:${photo}`, 'studio'), {
      said: 'Studio takes pictures and videos from your Library.',
    })

    await e.things.remove(`studio:${photo}`, true)
    assert.equal(library().get(photo)?.state, 'trash')
    assert.equal(existsSync(absOf('Beach.jpg')), false)
  })
})

test('a start clears what a crash left half written, and nothing else', async (t) => {
  const { e, here } = await testMedia(t)
  await here(async () => {
    const { thumbs, uploads, making, fit } = studio().dirs
    const { temp } = e.store.paths
    mkdirSync(join(making, 'Beach_it-1'))
    for (const name of ['montage-1a', 'pictures-2b', 'run-1']) mkdirSync(join(temp, name))
    for (const file of [
      join(thumbs, 'it-1.jpg'),
      join(thumbs, 'part-1a.jpg'),
      join(uploads, 'part-2b-Beach.jpg'),
      join(making, 'Beach_it-1/clip.mp4'),
    ]) {
      writeFileSync(file, 'half')
    }
    const files = () =>
      [thumbs, uploads, making, fit, temp].flatMap((folder) => readdirSync(folder))
    await clearLeftovers()
    assert.equal(files().length, 7)
    await clearLeftovers(Number.POSITIVE_INFINITY)
    assert.deepEqual(files(), ['it-1.jpg', 'run-1'])
  })
})
