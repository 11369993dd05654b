import type { Context } from 'hono'
import { parseJson } from '#packages/contracts'
import type { Host } from './host.ts'
import { nextId } from './proxy-function.ts'

/**
 * Has an extension’s child answer a request to one of its routes: those below its own path,
 * "/installed/<id>" or "/mine/<id>". `routes` are the ones it declared: "GET /notes".
 */
export async function answerRoute(c: Context, host: Host, routes: string[] = []) {
  const { method, path } = c.req
  const key = `${method} ${path.replace(/^(\/[^/]*){2}/, '') || '/'}`
  if (!routes.includes(key)) return c.json({ error: `${host.name()} has no route ${key}.` }, 404)

  // The door’s own token is nobody else’s.
  const { token: _, ...query } = c.req.query()
  const body = method === 'POST' ? parseJson(await c.req.text()) : undefined
  const id = nextId(host.child())
  const { result, error } = await host.ask({ t: 'route', id, key, query, body })
  if (!error) return c.json(result ?? null)
  return c.json({ error: error.line, ...(error.fix ? { fix: error.fix } : {}) }, 500)
}
