import { readFile, stat } from 'node:fs/promises'
import { extname } from 'node:path'
import type { Context } from 'hono'
import { badInput, missing, TessaryError } from '#packages/contracts'
import type { Door } from '#packages/engine'
import { desk, NO_DESK, platformWords } from '#packages/os'
import { pathsIn } from '#packages/programs'
import { pathOf } from '#packages/spaces'
import { runsOf, runTrace } from '../runs/view.ts'
import { nameOf, spaceOf } from './asked.ts'

const RUNS = 3

const PICTURES: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.avif': 'image/avif',
  '.svg': 'image/svg+xml',
}

/**
 * An SVG may hold scripts and links. Shown as a picture it does nothing; opened on its own it would
 * lead on from an address with the door’s token, so it is saved instead.
 */
const HARMLESS = {
  'content-security-policy': "sandbox; default-src 'none'; style-src 'unsafe-inline'",
  'x-content-type-options': 'nosniff',
}

/** What an automation’s runs did, and the files that they gave back. */
export function runRoutes(door: Door) {
  door.get('/spaces/:id/automations/:name/runs', (c) => {
    const { limit = RUNS, before } = c.req.query()
    const most = Number(limit)
    return c.json(
      runsOf(spaceOf(c), nameOf(c), {
        limit: Number.isFinite(most) ? most : RUNS,
        // Anything but a time counts as absent.
        ...(Number(before) > 0 && { before: Number(before) }),
      }),
    )
  })
  door.get('/spaces/:id/automations/:name/runs/:run', (c) =>
    c.json(runTrace(spaceOf(c), nameOf(c), c.req.param('run'))),
  )
  door.get('/spaces/:id/automations/:name/runs/:run/file', async (c) => {
    const path = await givenPath(c)
    const type = PICTURES[extname(path).toLowerCase()]
    if (!type) {
      const { files } = platformWords()
      throw badInput(`Only a picture shows here. Show it in ${files} instead.`)
    }
    return c.body(new Uint8Array(await readFile(path)), 200, {
      'content-type': type,
      'cache-control': 'private, max-age=3600',
      ...HARMLESS,
      ...(type === PICTURES['.svg'] && { 'content-disposition': 'attachment' }),
    })
  })
  door.post('/spaces/:id/automations/:name/runs/:run/reveal', async (c) => {
    if (!(await desk().reveal(await givenPath(c)))) throw new TessaryError(NO_DESK, { status: 501 })
    return c.json(true)
  })
}

/** The file that the request names, if the run gave it back. */
async function givenPath(c: Context): Promise<string> {
  const run = runTrace(spaceOf(c), nameOf(c), c.req.param('run') ?? '')
  const query = c.req.query('path') ?? ''
  if (!pathsIn(run).has(query)) throw missing('That file isn’t one this run gave back.')
  const path = pathOf(query)
  const stats = await stat(path).catch(() => undefined)
  if (!stats?.isFile()) {
    throw missing('Its file isn’t there any more.', 'It was moved or deleted. Add the file again.')
  }
  return path
}
