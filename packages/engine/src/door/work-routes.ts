import { z } from 'zod'
import { blocked, usesOf } from '#packages/contracts'
import { callForScreen } from '../installed/call-for-screen.ts'
import type { Door } from '../types/door.ts'
import type { Engine } from '../types/engine.ts'
import { bodyOf } from './body.ts'
import { ownCaller } from './own-call.ts'

const text = z.string().optional().catch(undefined)

/** What comes with a press; a field of another type counts as absent. */
const PRESS = z.object({
  input: z.unknown().optional(),
  /** The extension whose screen calls. Whatever stands here, it is no press of the person’s. */
  app: z.unknown().optional(),
  chat: text,
  refs: z.array(z.string()).optional().catch(undefined),
  limits: z.record(z.string(), z.unknown()).optional().catch(undefined),
  reason: text,
})

/** The records of work and the person’s hand on them. A record that isn’t there is null. */
export function workRoutes(door: Door, e: Engine) {
  const { asks, things, tasks, runs, registry } = e

  door.get('/asks', (c) => c.json(asks.waiting()))
  door.get('/asks/:id', (c) => c.json(asks.get(c.req.param('id')) ?? null))
  door.post('/asks/:id', async (c) => {
    const id = c.req.param('id')
    const body = await bodyOf(c)
    const value = String(body.value ?? 'no')
    const edited = typeof body.edited === 'string' ? body.edited : undefined
    const caller = ownCaller(c)
    const phone = caller?.origin === 'device'
    const ask = asks.get(id)
    if (phone && ask?.start && ask.state === 'waiting' && (value !== 'no' || edited)) {
      throw blocked(
        'Press Start on it to start it: this answer can only say Not now.',
        'Press Start on it.',
      )
    }
    const by = phone && caller.device ? { device: caller.device } : undefined
    return c.json(asks.answer(id, value, edited, by) ?? null)
  })

  door.get('/things/:id', (c) => {
    const thing = things.get(c.req.param('id'))
    return c.json(thing ? { ...thing, uses: usesOf(thing.kind, thing.app) } : null)
  })
  door.post('/things/:id/use', async (c) => {
    const body = await bodyOf(c)
    return c.json((await things.use(c.req.param('id'), String(body.to), body)) ?? null)
  })

  door.get('/tasks/:id', (c) => c.json(tasks.get(c.req.param('id')) ?? null))
  door.post('/tasks/:id/stop', async (c) => c.json((await tasks.stop(c.req.param('id'))) ?? null))
  door.post('/tasks/:id/say', async (c) => {
    const { text = '' } = await bodyOf(c)
    const task = tasks.get(c.req.param('id'))
    return c.json(task ? tasks.say(task.id, String(text)) : null)
  })

  door.get('/functions', (c) =>
    c.json(
      registry
        .list({ tier: ['action', 'read'] })
        .map(({ name, app, tier, says, effect }) => ({ name, app, tier, says, effect })),
    ),
  )
  door.post('/functions/:name', async (c) => {
    const name = c.req.param('name')
    const { input, app, chat, ...extras } = PRESS.parse(await bodyOf(c))
    const own = ownCaller(c)
    // As a screen that is photographed: the person presses nothing there.
    if (own?.app) return c.json(await e.dispatch(name, input ?? {}, own, extras))
    if (app !== undefined) return c.json(await callForScreen(e, app, name, input ?? {}))
    const caller = { origin: 'button', user: true, ...(chat ? { chat } : {}) } as const
    return c.json(await e.dispatch(name, input ?? {}, caller, extras))
  })

  door.get('/runs', (c) => {
    const { since, app, top } = c.req.query()
    return c.json(runs.since(Number(since) || 0, { app: app || undefined, top: top === '1' }))
  })
  door.get('/runs/:id', (c) => {
    const run = runs.get(c.req.param('id'))
    if (!run) return c.json(null)
    return c.json({
      ...run,
      steps: runs.lastStepsOf(run.id),
      under: runs.under(run.id).length,
      total: runs.costOf(run.id) ?? null,
    })
  })
  door.post('/runs/:id/stop', (c) => {
    const id = c.req.param('id')
    if (runs.get(id)) runs.stop(id)
    return c.json(runs.get(id) ?? null)
  })
  door.post('/runs/:id/seen', (c) => c.json(runs.update(c.req.param('id'), { seen: true }) ?? null))
}
