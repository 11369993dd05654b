import { once } from 'node:events'
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo, Socket } from 'node:net'
import { type Frame, isRecord } from '#packages/contracts'
import type { ChainLink } from '#packages/contracts/tessary-crypto.ts'
import { type DropRule, deviceLinks } from './relay/links.ts'
import { type Answer, deviceLists, refusal } from './relay/lists.ts'
import { brokeredPairings } from './relay/pairings.ts'
import { signerOf } from './relay/signer.ts'

interface Asked {
  method: string
  path: string
  headers: Record<string, string | undefined>
  text: string
  body: Record<string, unknown>
}

/**
 * The relay server on the loopback address: it holds device lists, brokers pairings and carries
 * frames, and like the real one it checks who signed what. All else it takes at its word.
 *
 *     const relay = await fakeRelay()
 *     // … homes whose settings have relay.origin …
 *     const heal = relay.drop('off', (frame) => frame.kind === 'message')
 *     await relay.close()
 */
export async function fakeRelay({ port = 0 } = {}) {
  const devices = deviceLists()
  const rings: { handle: string; line: unknown }[] = []
  const links = deviceLinks(devices, (device) => pairings.waitingFor(device))
  const pairings = brokeredPairings(devices, links.tell)
  const scripted: { path: string; answer?: Answer }[] = []
  const sockets = new Set<Socket>()
  let reachable = true

  function answer(asked: Asked): Answer {
    const { method, path, body } = asked
    const [, first = '', name = '', last] = path.split('/').map(decodeURIComponent)
    switch (`${method} /${first}`) {
      case 'GET /people':
        return chainAnswer(devices.lists.get(name))
      case 'GET /chains':
        return chainAnswer(devices.byRoot(name))
      case 'GET /pair':
        return pairings.read(name)
      case 'POST /people': {
        if (!signer(asked, body.link)) return refusal(401, 'not signed')
        return last === 'chain'
          ? devices.next(name, body.link)
          : devices.claim(body.handle, body.link)
      }
      case 'POST /ring': {
        const owner = devices.ownerOf(signer(asked) ?? '')
        if (!owner) return refusal(401, 'not signed')
        rings.push({ handle: owner.handle, line: body.line })
        return { status: 200, body: {} }
      }
      case 'POST /pair': {
        if (name === 'offer') return pairings.offer(body)
        if (name === 'refuse') return pairings.refuse(body.hash)
        const device = signer(asked)
        if (!device) return refusal(401, 'not signed')
        if (name === 'start') return pairings.start(device, body)
        if (name === 'accept') return pairings.accept(body)
      }
    }
    return refusal(404, 'no such route')
  }

  /** A first link is signed by a device that no list knows yet. */
  function signer({ headers, method, path, text }: Asked, link?: unknown): string | undefined {
    const newDevices = isRecord(link) && Array.isArray(link.devices) ? link.devices : []
    return signerOf(headers, { method, path, body: text }, (id) => {
      const signedBy = devices.ownerOf(id)?.device ?? newDevices.find((device) => device?.id === id)
      return signedBy?.signPub
    })
  }

  const server = createServer(async (request, response) => {
    const message = await readRequest(request)
    const [rule] = scripted.splice(scripted.findIndex(({ path }) => path === message.path) >>> 0, 1)
    const { status, body } = rule?.answer ?? answer(message)
    links.sweep()
    if (rule && !rule.answer) return request.socket.destroy()
    response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body))
  })
  server.on('upgrade', links.upgrade)
  server.on('connection', (socket) => {
    if (!reachable) return socket.destroy()
    sockets.add(socket)
    socket.once('close', () => sockets.delete(socket))
  })
  server.listen(port, '127.0.0.1')
  await once(server, 'listening')

  function hangUp() {
    for (const socket of sockets) socket.destroy()
  }

  return {
    /** Its address, as the settings of a home take it. */
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    /** Each handle’s device list. A test may put another in its place. */
    lists: devices.lists as Map<string, ChainLink[]>,
    /** Every frame that came, also those it dropped. */
    frames: links.frames as readonly Frame[],
    rings,
    isOn: links.isOn,

    /** Drops the frames that fit, until the function that it gives is called. */
    drop(reason: DropRule['reason'], fits: (frame: Frame) => boolean = () => true) {
      const rule = { reason, fits }
      links.drops.add(rule)
      return () => void links.drops.delete(rule)
    },
    /** Does what the next request to that path asks, but hangs up before it answers. */
    loseAnswer: (path: string) => void scripted.push({ path }),
    /** Answers the next request to that path so, and does nothing of what it asks. */
    refuse: (path: string, status: number, body: object = {}) =>
      void scripted.push({ path, answer: { status, body } }),
    /** Ends a device’s link; it may dial again. */
    cut: links.cut,
    /** Lets nothing through on a device’s link any more, without closing it. */
    freeze: links.freeze,
    /** Nobody reaches it until `up`. */
    down() {
      reachable = false
      hangUp()
    },
    up() {
      reachable = true
    },
    async close() {
      hangUp()
      server.close()
      await once(server, 'close')
    },
  }
}

export type FakeRelay = Awaited<ReturnType<typeof fakeRelay>>

function chainAnswer(chain?: readonly ChainLink[]): Answer {
  return chain ? { status: 200, body: { chain } } : refusal(404, 'nobody has that')
}

async function readRequest(request: IncomingMessage): Promise<Asked> {
  let text = ''
  for await (const piece of request.setEncoding('utf8')) text += piece
  const { method = '', url: path = '' } = request
  const headers = request.headers as Record<string, string | undefined>
  return { method, path, headers, text, body: text ? JSON.parse(text) : {} }
}

if (import.meta.main) {
  const { origin } = await fakeRelay({ port: Number(process.argv[2] ?? 8787) })
  process.stdout.write(`The relay is at ${origin}\n`)
}
