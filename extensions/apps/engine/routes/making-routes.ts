import { bodyOf, type Door } from '#packages/engine'
import { apps } from '../bound.ts'
import { makingOf } from '../making/making.ts'
import { markSeen } from '../making/mark-seen.ts'
import { mineOf } from '../mine/mine.ts'
import { keepDark } from '../pictures/window-dark.ts'
import { textIn } from './text-in.ts'
import { workerAsked } from './worker-asked.ts'

/** Making an extension by talking. */
export function makingRoutes(door: Door) {
  door.get('/apps/making/picks', async (c) => c.json(await makingOf().picks()))

  door.post('/apps/mine/new', async (c) => {
    const body = await bodyOf(c)
    keepDark(body.dark)
    return c.json(await makingOf().start(textIn(body.words), byIn(body)))
  })

  door.get('/apps/mine/:id/thread', (c) => {
    const id = c.req.param('id')
    const thread = makingOf().thread(id)
    if (thread.ended) markSeen(mineOf().row(id))
    return c.json(thread)
  })

  door.post('/apps/mine/:id/say', async (c) => {
    const body = await bodyOf(c)
    keepDark(body.dark)
    return c.json(await makingOf().say(c.req.param('id'), textIn(body.words), byIn(body)))
  })

  door.post('/apps/mine/:id/stop', async (c) => {
    return c.json({ ok: await makingOf().stop(c.req.param('id')) })
  })

  door.post('/apps/mine/:id/look', async (c) => {
    keepDark((await bodyOf(c)).dark)
    return c.json(await makingOf().look(c.req.param('id')))
  })
}

function byIn(body: Record<string, unknown>) {
  const helpers = apps().e.models.who.helpers()
  return workerAsked(
    body,
    helpers.map(({ id }) => id),
  )
}
