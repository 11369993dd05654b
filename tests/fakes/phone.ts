import { once } from 'node:events'
import { WebSocket } from 'ws'
import {
  type Frame,
  type FrameKind,
  isDropped,
  isFrame,
  readJoin,
  type WebForm,
} from '#packages/contracts'
import {
  type ChainDevice,
  type ChainLink,
  type DevicePublic,
  firstLink,
  headOf,
  joinProof,
  linkHash,
  type MessageFields,
  makeDeviceKey,
  makeFrameSessions,
  makeMessage,
  nextLink,
  pairHash,
  signLink,
  signRequest,
} from '#packages/contracts/tessary-crypto.ts'

/** What hasn’t come by then won’t. */
const LATE_MS = 60_000

export interface PhoneFrame {
  kind: FrameKind
  /** The device that sent it. */
  from: string
  // biome-ignore lint/suspicious/noExplicitAny: a test knows what it asked for.
  body: any
}

/**
 * A phone of the person’s, with a key of its own. It pairs with a computer, asks its routes and
 * takes what it is sent.
 *
 *     const phone = fakePhone(relay, { name: 'Pixel' })
 *     await phone.offer('123456')
 *     // … the computer accepts …
 *     await phone.joined()
 *     const { body } = await phone.ask('GET /tessary/today')
 */
export function fakePhone(
  relay: { origin: string },
  about: { name?: string; form?: WebForm; browser?: string } = {},
) {
  const { secret, public: device } = makeDeviceKey()
  const profile = { name: 'Phone', form: 'phone', ...about }
  const others = new Map<string, DevicePublic>()
  const received: PhoneFrame[] = []
  let chain: ChainLink[] = []
  let socket: WebSocket | undefined
  let pairing = ''
  let number = 0
  let asked = 0
  let heard = Promise.withResolvers<void>()

  const nextN = () => {
    number = Math.max(number + 1, Date.now())
    return number
  }
  const sessions = makeFrameSessions({
    secret: () => secret,
    now: Date.now,
    open: () => socket?.readyState === WebSocket.OPEN,
    put(frame) {
      socket?.send(JSON.stringify(frame))
      return true
    },
    nextN,
    head: () => chain.at(-1) && linkHash(chain.at(-1) as ChainLink),
    handle: () => chain[0]?.handle,
  })

  async function call(method: 'GET' | 'POST', path: string, body?: object) {
    const text = body && JSON.stringify(body)
    const headers = signRequest(secret, {
      method,
      path,
      time: Date.now(),
      ...(text && { body: text }),
    })
    const answer = await fetch(`${relay.origin}${path}`, {
      method,
      headers,
      ...(text && { body: text }),
    })
    // biome-ignore lint/suspicious/noExplicitAny: the relay is ours.
    const json: any = await answer.json()
    if (!answer.ok) throw new Error(`${method} ${path}: ${answer.status} ${json.error}`)
    return json
  }

  /** Reads a person’s list, whose devices it talks to from then on. */
  async function meet(handle: string): Promise<ChainLink[]> {
    const links: ChainLink[] = (await call('GET', `/people/${handle}`)).chain
    for (const other of headOf(links)?.devices ?? []) others.set(other.id, other)
    return links
  }

  function computer(id?: string): ChainDevice {
    const device = headOf(chain)?.devices.find((other) =>
      id ? other.id === id : other.kind === 'mac',
    )
    if (!device) throw new Error('no such computer is on its list')
    return device
  }

  function hear(message: unknown) {
    if (isDropped(message)) {
      sessions.dropped(message.dropped, message.reason)
      return
    }
    if (!isFrame(message)) return
    const from = others.get(message.from) ?? guestOf(message)
    if (!from) return
    const opened = sessions.open(message, from)
    if (!('body' in opened)) return
    received.push({ kind: message.kind, from: message.from, body: opened.body })
    heard.resolve()
    heard = Promise.withResolvers()
  }

  /** A computer that asks to join is on no list yet: it brings its keys. */
  function guestOf({ kind, from, keys }: Frame): DevicePublic | undefined {
    if (kind !== 'join' || !keys) return undefined
    others.set(from, { id: from, ...keys })
    return others.get(from)
  }

  async function connect() {
    const signed = signRequest(secret, { method: 'GET', path: '/connect', time: Date.now() })
    const address = `${relay.origin.replace('http', 'ws')}/connect?${new URLSearchParams(signed)}`
    socket = new WebSocket(address, { perMessageDeflate: false })
    socket.on('message', (data) => hear(JSON.parse(String(data))))
    socket.on('close', () => sessions.forgetAll())
    socket.on('error', () => {})
    await once(socket, 'open')
  }

  /** The next frame of that kind that fits, also one that came before; each is answered once. */
  async function next(
    kind: FrameKind,
    fits: (body: PhoneFrame['body']) => boolean = () => true,
  ): Promise<PhoneFrame> {
    const late = AbortSignal.timeout(LATE_MS)
    for (;;) {
      const place = received.findIndex((frame) => frame.kind === kind && fits(frame.body))
      const [frame] = received.splice(place >>> 0, 1)
      if (frame) return frame
      await Promise.race([heard.promise, once(late, 'abort')])
      if (late.aborted) throw new Error(`the phone got no ${kind}, but ${JSON.stringify(received)}`)
    }
  }

  const send = (to: DevicePublic, kind: FrameKind, body: object) => sessions.send(to, kind, body)

  /** Says what it is to all its person’s computers. */
  function greet() {
    for (const other of headOf(chain)?.devices ?? []) {
      if (other.kind === 'mac') send(other, 'hello', { kind: 'phone', ...profile })
    }
  }

  /** Connects as a device on that person’s list, and greets their computers. */
  async function comeOn(handle: string) {
    chain = await meet(handle)
    await connect()
    greet()
  }

  return {
    device,
    /** What it was sent and nothing asked for yet. */
    received: received as readonly PhoneFrame[],
    comeOn,
    meet,
    send,
    next,

    /** Offers itself, by a square’s link or by six digits. */
    async offer(linkOrDigits: string) {
      const join = readJoin(linkOrDigits.replace(/^[^#]*/, ''))
      if (!join) {
        const offered = { by: 'digits', digits: linkOrDigits, device, ...profile }
        pairing = (await call('POST', '/pair/offer', offered)).hash
        return
      }
      pairing = pairHash(join.secret)
      const { pairing: held } = await call('GET', `/pair/${pairing}`)
      const fields = { handle: held.person, mac: join.mac, device: device.id, secret: join.secret }
      const proof = joinProof(secret, { purpose: 'device', ...fields })
      await call('POST', '/pair/offer', { by: 'square', hash: pairing, proof, device, ...profile })
    },

    /** Waits until a computer has taken it on the list, then connects and greets. */
    async joined() {
      const late = Date.now() + LATE_MS
      for (;;) {
        const { joined, person, state } = await call('GET', `/pair/${pairing}`)
        if (joined) return comeOn(person)
        if (state !== 'offered' || Date.now() > late) throw new Error(`the pairing is ${state}`)
        await new Promise((later) => setTimeout(later, 20))
      }
    },

    /** Asks a route ("GET /tessary/today") of the person’s first computer, or of the one named. */
    async ask(route: string, body?: object, id?: string) {
      const [method = '', path = ''] = route.split(' ')
      asked += 1
      const request = String(asked)
      send(computer(id), 'request', { id: request, method, path, ...(body && { body }) })
      const response = await next('response', (answer) => answer.id === request)
      return response.body as { status: number; body: PhoneFrame['body'] }
    },

    /** A chat message written on it, to be sent as `{ record }`; it goes to itself unless `to` says. */
    write(fields: Partial<MessageFields>) {
      const from = chain[0]?.handle ?? ''
      return makeMessage(secret, {
        from,
        device: device.id,
        to: from,
        at: Date.now(),
        words: '',
        ...fields,
      })
    },

    /** Begins a person’s list, on which it is the only device. */
    async begin(handle: string) {
      const link = signLink(secret, firstLink({ handle, device, at: Date.now(), lite: true }))
      await call('POST', '/people', { handle, link })
      await comeOn(handle)
    },

    /** Lets in the computer that asks to join the list it began, or refuses it. */
    async letIn(yes = true) {
      const { from, body } = await next('join', ({ said: word }) => word === 'ask')
      const guest = others.get(from)
      const head = headOf(chain)
      if (!guest || !head) throw new Error('nobody asked to join')
      if (yes) {
        const devices = [
          { ...device, kind: 'web' as const },
          { ...guest, kind: 'mac' as const },
        ]
        const link = nextLink(head, { devices, by: device.id, at: Date.now() })
        for (const listed of link.devices) listed.since = 2
        await call('POST', `/people/${head.handle}/chain`, { link: signLink(secret, link) })
        chain = await meet(head.handle)
      }
      const answer = { said: yes ? 'joined' : 'refused', id: body.id, name: profile.name }
      send(guest, 'join', answer)
    },

    close: () => socket?.terminate(),
  }
}

export type FakePhone = ReturnType<typeof fakePhone>
