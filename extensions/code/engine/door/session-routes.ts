import type { Context } from 'hono'
import { type Named, present, TessaryError } from '#packages/contracts'
import { type Door, ownCaller } from '#packages/engine'
import { code } from '../bound.ts'
import { carryOn, pullHere } from '../sessions/carry-on.ts'
import { findSession, isActive, recOf } from '../sessions/rows.ts'
import { sayTo } from '../sessions/say-to.ts'
import { stopSession } from '../sessions/stop-session.ts'
import { readOf, stepOf } from '../thread/reads.ts'
import type { SessionView, TurnGiven } from '../types.ts'
import { isListed, search } from '../view/lists.ts'
import { outsideOut, sessionOut, sessionRead } from '../view/session-view.ts'
import { given, idIn, picks, text, texts } from './given.ts'
import { plainly, pressed } from './press.ts'

/** One that isn’t there is null. */
export function sessionRoutes(door: Door) {
  door.get('/code/search', (c) => {
    const { q = '', project } = c.req.query()
    return c.json(search(q, project || undefined))
  })

  door.get('/code/sessions/:id', async (c) => c.json(await listedView(c)))
  door.get('/code/sessions/:id/steps', async (c) => {
    const view = await listedView(c)
    // So many from its end: where the person reads on, before a long one has come whole.
    const last = numberIn(c, 'last')
    const after = last === undefined ? numberIn(c, 'after') : (view?.items.length ?? 0) - last
    return c.json(view && readOf(view, after))
  })
  door.get('/code/sessions/:id/steps/:step', async (c) =>
    c.json(stepOf(await viewOf(c), c.req.param('step'))),
  )

  door.post(
    '/code/sessions',
    plainly(async (c) => {
      const fields = {
        project: text,
        request: text,
        picks,
        files: texts,
        resume: text,
        helper: text,
      }
      const { project = '', request = '', ...more } = await given(c, fields)
      const { confirm: _, ...picked } = more.picks ?? {}
      const input = present({
        project,
        request,
        picks: more.picks && picked,
        files: more.files?.length ? more.files : undefined,
        ...whoIn(more),
      })
      const { data, error } = await pressed('code.change', input)
      const { session } = (data ?? {}) as { session?: string }
      if (session) return c.json(sessionOut(recOf(session)))
      throw new TessaryError(error?.line ?? 'The session didn’t start.', { ...error })
    }),
  )

  door.post(
    '/code/sessions/:id/say',
    plainly(async (c) => {
      const { text: words = '', ...more } = await given(c, { text, picks, files: texts })
      const session = findSession(idIn(c))
      if (!session) return c.json(null)
      const turn: TurnGiven = { ...more, web: phoneIn(c) }
      if (isActive(session)) await sayTo(session, words, turn)
      else await carryOn(session, words, turn)
      return answer(c)
    }),
  )
  door.post(
    '/code/sessions/:id/pull',
    plainly(async (c) => {
      const session = findSession(idIn(c))
      if (session) pullHere(session)
      return answer(c)
    }),
  )
  door.post('/code/sessions/:id/stop', async (c) => {
    const session = findSession(idIn(c))
    if (!session) return c.json(null)
    const { tasks } = code().e
    const task = tasks.get(session.task)
    // Stopping the task stops its session.
    if (task?.state === 'working' || task?.state === 'waiting') await tasks.stop(task.id)
    else await stopSession(session)
    return answer(c)
  })
}

/** Code’s own session, or by "<helper>:<id>" one that a helper kept. */
async function viewOf(c: Context): Promise<SessionView | null> {
  const id = idIn(c)
  if (id.includes(':')) return outsideOut(c.req.query('project') ?? '', id).catch(() => null)
  const session = findSession(id)
  return session ? sessionOut(session) : null
}

async function listedView(c: Context): Promise<SessionView | null> {
  const view = await viewOf(c)
  return view && isListed(view) ? view : null
}

/** The session after what was done: whole, or from the position that the screen names. */
function answer(c: Context): Response {
  const session = findSession(idIn(c))
  if (!session) return c.json(null)
  const after = numberIn(c, 'after')
  return c.json(after === undefined ? sessionOut(session) : sessionRead(session, after))
}

function numberIn(c: Context, name: 'after' | 'last'): number | undefined {
  const digits = c.req.query(name) ?? ''
  return /^\d+$/.test(digits) ? Number(digits) : undefined
}

/** A session that a helper kept names the helper too. */
function whoIn({ resume = '', helper }: { resume?: string; helper?: string }) {
  const colon = resume.indexOf(':')
  if (colon < 0) return helper ? { by: { helper } } : {}
  return { by: { helper: resume.slice(0, colon) }, resume: resume.slice(colon + 1) }
}

/** The phone that the words come from; null for this computer’s own window. */
function phoneIn(c: Context): Named | null {
  const { origin, device } = ownCaller(c) ?? {}
  return origin === 'device' && device ? { id: device.id, name: device.name } : null
}
