import { readFile } from 'node:fs/promises'
import { missing, TessaryError } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { makingOf } from '../making/making.ts'
import { mineOf } from '../mine/mine.ts'
import { shotFile } from '../pictures/shots.ts'
import { textIn } from './text-in.ts'

/** The person’s own extensions: adding, running and naming them. */
export function mineRoutes(door: Door) {
  door.get('/apps/mine', (c) => {
    const { making } = makingOf()
    return c.json(
      mineOf()
        .list()
        .map((own) => (making(own.id) ? { ...own, making: true } : own)),
    )
  })

  door.post('/apps/mine/add', async (c) => {
    const { path } = await bodyOf(c)
    return c.json(await mineOf().add(textIn(path)))
  })

  door.post('/apps/mine/remove', async (c) => {
    const id = textIn((await bodyOf(c)).id)
    // Once it is gone, nobody could stop what is being made in it.
    if (makingOf().making(id)) await makingOf().stop(id)
    return c.json(await mineOf().remove(id))
  })

  door.get('/apps/mine/:id', (c) => c.json(mineOf().get(c.req.param('id'))))

  door.post('/apps/mine/:id/:how{on|off|reload|rename}', async (c) => {
    const { id, how } = c.req.param()
    const mine = mineOf()
    if (how === 'on') return c.json(await mine.on(id))
    if (how === 'off') return c.json(await mine.off(id))
    if (how === 'reload') return c.json(await mine.reload(id))
    if (makingOf().making(id)) {
      // Who makes it goes on writing by the id that it was told.
      throw new TessaryError('It is being made just now.', {
        fix: 'Change its id once that has ended.',
        status: 409,
      })
    }
    const { to } = await bodyOf(c)
    return c.json(await mine.rename(id, typeof to === 'string' ? to : undefined))
  })

  door.get('/apps/mine/:id/shots/:picture{[0-9]+\\.png}', async (c) => {
    const { id, picture } = c.req.param()
    const { kind, path } = mineOf().row(id)
    const file = shotFile(path, Number.parseInt(picture, 10))
    const bytes = kind === 'made' ? await readFile(file).catch(() => undefined) : undefined
    if (!bytes) throw missing('There is no such picture.')
    return c.body(new Uint8Array(bytes), 200, {
      'content-type': 'image/png',
      'cache-control': 'no-store',
    })
  })
}
