import type { Door } from '#packages/engine'
import { threadOf } from '../making/thread.ts'
import { mineOf } from '../mine/mine.ts'

/** Making an extension by talking. */
export function makingRoutes(door: Door) {
  door.get('/apps/mine/:id/thread', (c) => c.json(threadOf(mineOf().row(c.req.param('id')))))
}
