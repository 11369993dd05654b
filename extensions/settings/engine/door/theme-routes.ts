import { readFile } from 'node:fs/promises'
import type { Context, MiddlewareHandler } from 'hono'
import { badInput } from '#packages/contracts'
import { bodyOf, type Door, ownCaller } from '#packages/engine'
import { fontsOf } from '../fonts/fonts.ts'
import { ask, stopAsk, undo } from '../theme-asks/ask.ts'
import { forgetAsks, openPanel, panel, pick } from '../theme-asks/panel.ts'
import { copy, duplicate, newTheme, put, remove, resetTheme } from '../themes/change.ts'
import { themeInUse, themes } from '../themes/themes.ts'
import { handed, mine, sharedFrom, sharedOf, useSame, useTheme } from '../themes/using.ts'

/** The person’s themes, how they are changed by asking, and the fonts in them. */
export function themeRoutes(door: Door) {
  const view = async (c: Context, more: object = {}) => c.json({ ...(await themes()), ...more })
  const idIn = (c: Context) => c.req.param('id') ?? ''

  door.get('/settings/themes', (c) => view(c))
  door.get('/settings/theme', (c) => c.json(themeInUse()))
  door.post('/settings/themes/copy', async (c) => {
    const id = await copy((await bodyOf(c)).from)
    return view(c, { made: id, line: 'A copy is yours, and in use.' })
  })
  door.post('/settings/themes/new', async (c) => {
    const id = await newTheme()
    openPanel(id, true)
    return view(c, { made: id })
  })
  door.post('/settings/themes/same', (c) => {
    useSame()
    return view(c)
  })
  sharedRoutes(door, view)

  door.put('/settings/themes/:id', async (c) => {
    await put(idIn(c), await bodyOf(c))
    return view(c)
  })
  door.post('/settings/themes/:id/use', (c) => {
    useTheme(idIn(c))
    return view(c)
  })
  door.post('/settings/themes/:id/duplicate', async (c) =>
    view(c, { made: await duplicate(idIn(c)) }),
  )
  door.post('/settings/themes/:id/rename', async (c) => {
    const { name } = await bodyOf(c)
    await put(idIn(c), { name })
    return view(c)
  })
  door.post('/settings/themes/:id/reset', async (c) => {
    await resetTheme(idIn(c))
    return view(c)
  })
  door.delete('/settings/themes/:id', (c) => {
    remove(idIn(c), c.req.query('instead'))
    forgetAsks(idIn(c))
    return view(c)
  })

  askRoutes(door, view)
  fontRoutes(door, view)
}

type View = (c: Context, more?: object) => Promise<Response>

/** What all devices share. Only the link to them brings what a phone picked. */
function sharedRoutes(door: Door, view: View) {
  const themeOf = ({ id, at }: ReturnType<typeof sharedOf>) => ({
    theme: mine().find((theme) => theme.id === id),
    at,
  })
  const onlyLink: MiddlewareHandler = async (c, next) => {
    const { origin, app } = ownCaller(c) ?? {}
    if (origin === 'app' && app === 'tessary') return next()
    return c.json({ error: 'no such route' }, 404)
  }

  door.get('/settings/themes/shared', (c) => c.json({ ...themeOf(sharedOf()), mine: mine() }))
  door.post('/settings/themes/shared', onlyLink, async (c) => {
    const { id, at } = await bodyOf(c)
    return c.json({ taken: sharedFrom(id, at), ...themeOf(sharedOf()) })
  })
  door.post('/settings/themes/handed', onlyLink, async (c) => {
    const { from, mine: copies, using } = await bodyOf(c)
    return view(c, { taken: handed(from, copies, using) })
  })
}

function askRoutes(door: Door, view: View) {
  const sendPanel = async (c: Context) => c.json(await panel(c.req.param('id') ?? ''))

  door.get('/settings/themes/:id/helper', sendPanel)
  door.put('/settings/themes/:id/helper', async (c) => {
    const { open, who } = await bodyOf(c)
    const opens = typeof open === 'boolean'
    if (!opens && who === undefined) {
      throw badInput('Say what to change: { open }, or { who }.')
    }
    if (who !== undefined) await pick(who)
    if (opens) openPanel(c.req.param('id'), open)
    return sendPanel(c)
  })
  door.post('/settings/themes/:id/ask', async (c) => {
    await ask(c.req.param('id'), await bodyOf(c))
    return sendPanel(c)
  })
  door.post('/settings/themes/:id/stop', (c) => {
    stopAsk(c.req.param('id'))
    return sendPanel(c)
  })
  door.post('/settings/themes/:id/undo', async (c) => {
    await undo(c.req.param('id'), (await bodyOf(c)).changes)
    return view(c)
  })
}

function fontRoutes(door: Door, view: View) {
  door.post('/settings/fonts/:id/get', (c) => {
    fontsOf().get(c.req.param('id'))
    return view(c)
  })
  door.get('/settings/fonts/:id/:file', async (c) => {
    const { id, file } = c.req.param()
    const path = fontsOf().file(id, file)
    if (!path) return c.json({ error: 'That font isn’t on this device yet.' }, 404)
    return c.body(new Uint8Array(await readFile(path)), 200, {
      'content-type': file.endsWith('.ttf') ? 'font/ttf' : 'text/plain; charset=utf-8',
      'cache-control': 'private, max-age=31536000, immutable',
    })
  })
}
