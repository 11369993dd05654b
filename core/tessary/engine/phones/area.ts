import { bodyOf } from '#packages/engine'
import type { Area } from '../types/areas.ts'
import { hookEvents } from './events.ts'
import { threadFile } from './files.ts'
import { upload, uploadsOf } from './uploads.ts'

/** How a phone drives this computer: what it asks, sends and hears of. */
export const phones: Area = {
  routes(door, n) {
    door.post('/tessary/uploads', async (c) => c.json(upload(n, await bodyOf(c))))
    // A ref that begins "task." is the threads’ to answer.
    door.get('/tessary/files/:ref', async (c, next) => {
      const ref = c.req.param('ref')
      return ref.startsWith('task.') ? next() : c.json(await threadFile(n, ref))
    })
  },
  start: (n) => hookEvents(n),
  forget: (n) => uploadsOf(n).clear(),
}
