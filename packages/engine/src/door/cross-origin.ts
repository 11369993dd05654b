import type { MiddlewareHandler } from 'hono'
import type { DoorOptions } from '../types/door.ts'

/** The origin of a page that this computer serves itself. */
export const LOOPBACK_PAGE = /^http:\/\/(localhost|127\.0\.0\.1)(:\d{1,5})?$/

/**
 * Tells browsers whose pages may read the door’s answers. What a route says about that itself
 * stays. A browser asks before it sends a token, so this comes before the token check.
 */
export function crossOrigin(cors: DoorOptions['cors']): MiddlewareHandler {
  return async (c, next) => {
    const headers = Object.entries(cors ? loopback(c.req.header('origin')) : ANYBODY)
    for (const [name, value] of headers) c.header(name, value)
    if (c.req.method === 'OPTIONS') return c.body(null, 204, ALLOWED)

    await next()
    // Headers set before don’t reach an answer that the route made without the context.
    for (const [name, value] of headers) {
      if (!c.res.headers.has(name)) c.header(name, value)
    }
  }
}

const ORIGIN = 'access-control-allow-origin'
const ANYBODY = { [ORIGIN]: '*' }
const ALLOWED = {
  'access-control-allow-headers': 'authorization,content-type',
  'access-control-allow-methods': 'GET,POST,PUT,DELETE',
  // In seconds. Else a browser asks again after five, for each address.
  'access-control-max-age': '7200',
}

function loopback(origin: string | undefined): Record<string, string> {
  const allowed = origin !== undefined && LOOPBACK_PAGE.test(origin)
  return { vary: 'Origin', ...(allowed ? { [ORIGIN]: origin } : {}) }
}
