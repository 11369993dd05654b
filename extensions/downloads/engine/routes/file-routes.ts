import { missing, TessaryError } from '#packages/contracts'
import type { Door } from '#packages/engine'
import { desk, NO_DESK, sendFile } from '#packages/os'
import { sitePicture } from '../pictures/site-pictures.ts'
import { savedFile } from '../records/find.ts'
import { pictureFile } from '../saving/record-picture.ts'
import { downloads } from '../state/downloads.ts'
import { showFile } from './show-file.ts'

/** What was saved, and pictures. */
export function fileRoutes(door: Door) {
  door.get('/downloads/:id/file', (c) => {
    // Without a path the answer is that there is no file.
    return sendFile(fileOf(c.req.param('id')) ?? '', c.req.header('range'))
  })

  door.get('/downloads/:id/picture', async (c) => {
    const path = await pictureFile(c.req.param('id'))
    return path ? sendFile(path) : c.json(NO_PICTURE, 404)
  })

  door.get('/downloads/picture/:id', async (c) => {
    const picture = await sitePicture(c.req.param('id'))
    if (!picture) return c.json(NO_PICTURE, 404)
    return c.body(new Uint8Array(picture), 200, {
      'content-type': 'image/jpeg',
      'content-length': String(picture.length),
      'cache-control': 'private, max-age=86400',
    })
  })

  door.post('/downloads/:id/:how{open|finder}', async (c) => {
    const { id, how } = c.req.param()
    const file = fileOf(id)
    if (!file) throw missing('That file isn’t there any more.', 'Save it again.')
    const here = desk()
    if (!(await showFile(file, how === 'open', here))) {
      throw new TessaryError(here.can ? 'The file couldn’t be opened.' : NO_DESK)
    }
    return c.json({ ok: true })
  })
}

const NO_PICTURE = { error: 'There’s no picture for this.' }

function fileOf(id: string) {
  const record = downloads().rows.get(id)
  return record && savedFile(record)
}
