import { bodyOf } from '#packages/engine'
import { callerOf } from '../device/caller.ts'
import type { Area } from '../types/areas.ts'
import { threadsOf } from './list.ts'
import { sayIn, startThread, stopIn } from './talk/talk.ts'
import { threadView } from './turns/view.ts'
import { stopTask, taskFile } from './turns/work.ts'

/** This computer’s threads, as phones read them and talk in them. */
export const threads: Area = {
  routes(door, n) {
    door.get('/tessary/threads', async (c) => {
      const { state, kind } = c.req.query()
      return c.json(await threadsOf(n, callerOf(c), state, kind))
    })
    door.get('/tessary/threads/:id', async (c) => {
      const since = c.req.query('since')
      const from = since ? Number(since) : undefined
      return c.json(await threadView(n, callerOf(c), c.req.param('id'), from))
    })
    door.post('/tessary/threads', async (c) =>
      c.json(await startThread(n, callerOf(c), await bodyOf(c))),
    )
    door.post('/tessary/threads/:id/say', async (c) =>
      c.json(await sayIn(n, callerOf(c), c.req.param('id'), await bodyOf(c))),
    )
    door.post('/tessary/threads/:id/stop', async (c) =>
      c.json(await stopIn(n, callerOf(c), c.req.param('id'))),
    )
    // The phones’ own route passes on what is no file of a thread.
    door.get('/tessary/files/:ref', async (c) => c.json(await taskFile(n, c.req.param('ref'))))
    door.post('/tessary/tasks/:id/stop', async (c) => c.json(await stopTask(n, c.req.param('id'))))
  },
}
