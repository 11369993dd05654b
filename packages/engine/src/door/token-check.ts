import { timingSafeEqual } from 'node:crypto'
import type { MiddlewareHandler } from 'hono'
import type { DoorOptions } from '../types/door.ts'
import { LOOPBACK_PAGE } from './cross-origin.ts'
import { ownCaller } from './own-call.ts'
import type { PageKeys } from './page-keys.ts'

/** A browser lands here after a sign-in elsewhere, and has no token. */
const CALLBACKS = ['/openrouter/callback', '/services/callback']

/** Lets in whoever has the door’s token, the engine’s own calls, and a page where its key opens. */
export function tokenCheck({ token, cors }: DoorOptions, keys: PageKeys): MiddlewareHandler {
  const right = Buffer.from(token)

  return async (c, next) => {
    const { method, path } = c.req
    if ((method === 'GET' && CALLBACKS.includes(path)) || ownCaller(c)) return next()
    if (method === 'GET' && keys.opens(c.req.query('key'), path)) return next()

    const header = c.req.header('authorization')?.replace(/^bearer\s+/i, '')
    const token = Buffer.from(header ?? c.req.query('token') ?? '')
    if (token.length !== right.length || !timingSafeEqual(token, right)) {
      return c.json({ error: 'unauthorized' }, 401)
    }

    // Browsers ask nobody before they open a socket, so a strange page is turned away here.
    const origin = c.req.header('origin')
    const socket = c.req.header('upgrade')?.toLowerCase() === 'websocket'
    if (cors && socket && origin !== undefined && !LOOPBACK_PAGE.test(origin)) {
      return c.json({ error: 'not from this computer' }, 403)
    }
    return next()
  }
}
