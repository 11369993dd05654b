import type { Door } from '#packages/engine'
import { sendFile } from '#packages/os'
import { itemOf } from '../library/item-of.ts'
import { thumbPath } from '../state/paths.ts'

/** For addresses that change with the file. */
const FOR_EVER = 'private, max-age=31536000, immutable'

/** Media, thumbnails, loops and previews. */
export function fileRoutes(door: Door) {
  door.get('/studio/thumb/:id', (c) => {
    const { id } = itemOf(c.req.param('id'))
    return sendFile(thumbPath(id), null, { type: 'image/jpeg', cacheControl: FOR_EVER })
  })
}
