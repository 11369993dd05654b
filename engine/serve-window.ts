import { readFileSync } from 'node:fs'
import { createServer, type RequestListener, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { getRequestListener } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'

/** The usual port, then any: a free one may still be taken under the second address. */
const PORTS = [5180, 0, 0, 0]

const ASKED_ANEW = { 'cache-control': 'no-store' }

/**
 * The frame’s own policy stops no look-up of a name, and a name can carry words out:
 * https://wicg.github.io/connection-allowlists/
 */
const REACHES_US_ALONE = { 'connection-allowlist': '(response-origin)' }

/** The files’ names change with what is in them. The frame around a screen has no origin. */
const FILE_HEADERS = {
  'cache-control': 'public, max-age=31536000, immutable',
  'access-control-allow-origin': '*',
}

export interface ServedWindow {
  /** With a slash at its end. */
  address: string
  close(): void
}

/**
 * Serves the built window in `folder` to the browsers of this computer: at the usual port or, where
 * another program has that, at any other. `door` is the address of the engine’s door.
 */
export async function serveWindow(folder: string, door: string): Promise<ServedWindow> {
  const answer = getRequestListener(windowFiles(folder, door).fetch, {
    overrideGlobalObjects: false,
  })
  for (const wanted of PORTS) {
    const servers = await listenOnLocalhost((...exchange) => void answer(...exchange), wanted)
    const [first] = servers
    if (!first) continue
    const { port } = first.address() as AddressInfo
    return {
      address: `http://localhost:${port}/`,
      close() {
        for (const server of servers) server.close()
      },
    }
  }
  throw new Error('there is no free port')
}

function windowFiles(folder: string, door: string) {
  // As they are now: the next start may put the pages of another engine in their place.
  const index = readFileSync(join(folder, 'index.html'), 'utf8')
  const frame = readFileSync(join(folder, 'frame.html'), 'utf8')
  const policy = policyFor(door)

  return new Hono()
    .on('GET', ['/', '/index.html'], (c) =>
      c.html(index, 200, { ...ASKED_ANEW, 'content-security-policy': policy }),
    )
    .get('/frame.html', (c) => c.html(frame, 200, { ...ASKED_ANEW, ...REACHES_US_ALONE }))
    .get('/engine.json', (c) => c.json({ url: door }, 200, ASKED_ANEW))
    .use(
      serveStatic({
        root: folder,
        onFound(_, c) {
          for (const [name, value] of Object.entries(FILE_HEADERS)) c.header(name, value)
        },
      }),
    )
}

/** The page reaches itself and the door, and nothing else in the world. */
function policyFor(door: string) {
  const socket = door.replace('http', 'ws')
  return [
    "default-src 'none'",
    "script-src 'self'",
    // Logos are drawings with styles of their own.
    "style-src 'self' 'unsafe-inline'",
    `img-src 'self' ${door} data: blob:`,
    `media-src ${door} blob:`,
    `font-src 'self' ${door} data:`,
    `connect-src 'self' ${door} ${socket}`,
    `frame-src 'self' ${door}`,
    "base-uri 'none'",
    "form-action 'none'",
    "frame-ancestors 'none'",
  ].join('; ')
}

/**
 * A browser may look for `localhost` at either address, and the link has the door’s token in it: so
 * both must be ours. Answers no server when somebody else has one of them.
 */
async function listenOnLocalhost(answer: RequestListener, wanted: number): Promise<Server[]> {
  const server = await listen(answer, wanted, '127.0.0.1').catch(() => undefined)
  if (!server) return []
  const { port } = server.address() as AddressInfo
  try {
    return [server, await listen(answer, port, '::1')]
  } catch (error) {
    const { code = '' } = error as NodeJS.ErrnoException
    if (NO_SUCH_ADDRESS.includes(code)) return [server]
    server.close()
    return []
  }
}

/** On a computer without IPv6. */
const NO_SUCH_ADDRESS = ['EADDRNOTAVAIL', 'EAFNOSUPPORT']

function listen(answer: RequestListener, port: number, address: string): Promise<Server> {
  return new Promise((resolve, reject) => {
    const server = createServer(answer)
    server.once('error', reject)
    server.listen(port, address, () => resolve(server))
  })
}
