import { type IncomingMessage, type Server, STATUS_CODES } from 'node:http'
import { createAdaptorServer, upgradeWebSocket } from '@hono/node-server'
import type { Context } from 'hono'
import type { WSEvents } from 'hono/ws'
import { WebSocketServer } from 'ws'
import { inEngine } from '../per-engine.ts'
import type { Door, Socket, SocketEvents } from '../types/door.ts'
import type { Engine } from '../types/engine.ts'
import { logFailure } from './failures.ts'

/** From now on the server’s upgrade requests go through the door, like any other request. */
export function openSockets(door: Door, server: Server) {
  createAdaptorServer({
    fetch: async (request, upgrade) => {
      const answer = await door.fetch(request, upgrade)
      if (answer.status >= 400) await refuse(upgrade as { incoming: IncomingMessage }, answer)
      return answer
    },
    // It only listens for upgrades: the server answers its other requests as it was made to.
    createServer: (() => server) as never,
    overrideGlobalObjects: false,
    websocket: { server: new WebSocketServer({ noServer: true }) },
  })
}

/** Sends the whole answer to an upgrade that the door refused: the server would leave out its body. */
async function refuse({ incoming: { socket } }: { incoming: IncomingMessage }, answer: Response) {
  const { status, headers } = answer
  const body = Buffer.from(await answer.arrayBuffer())
  const head = [
    `HTTP/1.1 ${status} ${STATUS_CODES[status] ?? ''}`,
    ...[...headers].map(([name, value]) => `${name}: ${value}`),
    ...['connection: close', `content-length: ${body.length}`, '', ''],
  ]
  await new Promise<void>((sent) => {
    socket.end(Buffer.concat([Buffer.from(head.join('\r\n')), body]), () => sent())
  })
  // The server writes its own refusal to a socket that is still there.
  socket.destroy()
}

/** What an app makes its socket routes with. */
export function socketOf(e: Engine): Socket {
  return (handler) => upgradeWebSocket(async (c) => guarded(e, c, await handler(c)))
}

/** Node calls a socket’s listeners outside any engine, and nobody waits for what they do. */
function guarded(e: Engine, c: Context, events: SocketEvents): WSEvents {
  const run = (work: () => unknown) => {
    inEngine(e, async () => work()).catch((thrown) => logFailure(e, c, thrown))
  }
  return {
    onOpen: (event, socket) => run(() => events.onOpen?.(event, socket)),
    onMessage: (event, socket) => run(() => events.onMessage?.(event, socket)),
    onClose: () => run(() => events.onClose?.()),
    onError: () => run(() => events.onError?.()),
  }
}
