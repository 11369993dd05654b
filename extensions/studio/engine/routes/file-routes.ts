import { existsSync } from 'node:fs'
import { extname } from 'node:path'
import type { Context } from 'hono'
import type { Door } from '#packages/engine'
import { sendFile } from '#packages/os'
import { fileOf } from '../library/file-of.ts'
import { itemOf } from '../library/item-of.ts'
import { lightSource } from '../reading/light-source.ts'
import { makePreview } from '../reading/thumb.ts'
import { previewPath, proxyPath, thumbPath } from '../state/paths.ts'

/** For addresses that change with the file. */
export const FOR_EVER = 'private, max-age=31536000, immutable'

/** Pictures that every window shows as they are. */
const WEB_PICTURES = ['.jpg', '.jpeg', '.png', '.gif', '.webp', '.avif']

/** Media, thumbnails, loops and previews. */
export function fileRoutes(door: Door) {
  door.get('/studio/media/:id', (c) => sendFile(fileOf(requestedItem(c)), c.req.header('range')))

  door.get('/studio/thumb/:id', (c) => {
    const { id } = requestedItem(c)
    return sendFile(thumbPath(id), null, { type: 'image/jpeg', cacheControl: FOR_EVER })
  })

  door.get('/studio/loop/:id', (c) => {
    const item = requestedItem(c)
    const file = lightSource(item)
    const isLoop = file === proxyPath(item.id)
    const options = isLoop ? { type: 'video/mp4', cacheControl: FOR_EVER } : {}
    return sendFile(file, c.req.header('range'), options)
  })

  door.get('/studio/preview/:id', async (c) => {
    const item = requestedItem(c)
    const file = fileOf(item)
    const { kind, id } = item
    if (kind === 'image' && WEB_PICTURES.includes(extname(file).toLowerCase())) {
      return sendFile(file)
    }
    const isSeen = kind === 'image' || kind === 'video'
    // Where there is nothing to make one of, it is as gone as any other file.
    const preview = isSeen && existsSync(file) ? await makePreview(file, id) : previewPath(id)
    return sendFile(preview, null, { type: 'image/jpeg' })
  })
}

function requestedItem(c: Context) {
  return itemOf(c.req.param('id') ?? '')
}
