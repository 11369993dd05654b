import assert from 'node:assert/strict'
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { type TestContext, test } from 'node:test'
import { setTimeout as sleep } from 'node:timers/promises'
import { type WebSocket, WebSocketServer } from 'ws'
import { testHome } from '../test-home.ts'
import type { LinkOptions } from '../types/link.ts'
import { makeLink } from './make-link.ts'

async function server(t: TestContext, options: { refuses?: () => boolean } = {}) {
  const sockets = new WebSocketServer({
    port: 0,
    host: '127.0.0.1',
    verifyClient: () => !options.refuses?.(),
  })
  await once(sockets, 'listening')
  t.after(() => {
    for (const socket of sockets.clients) socket.terminate()
    sockets.close()
  })
  const address = `ws://127.0.0.1:${(sockets.address() as AddressInfo).port}`
  return { sockets, address }
}

/** A link whose news are kept in order, with a wait for the next. */
async function testLink(t: TestContext, options: Partial<LinkOptions>) {
  const { n } = await testHome(t)
  n.sw.backoff = { first: 5, most: 20 }
  const heard: unknown[] = []
  const link = makeLink(n, {
    url: () => undefined,
    onOpen: () => heard.push('open'),
    onMessage: (message) => heard.push(message),
    onClose: () => heard.push('close'),
    ...options,
  })
  t.after(() => link.want(false))
  return { n, link, heard, until: (news: unknown) => until(() => heard.includes(news)) }
}

async function until(holds: () => boolean) {
  for (let tries = 0; !holds(); tries++) {
    assert.ok(tries < 2_000, 'it didn’t come')
    await sleep(2)
  }
}

test('it sends only while it is open, and drops what isn’t JSON', async (t) => {
  const { sockets, address } = await server(t)
  const { link, heard, until } = await testLink(t, { url: () => address })
  assert.equal(link.send('early'), false)
  const connected = once(sockets, 'connection')
  link.want(true)
  link.want(true)
  const [socket] = await connected
  await until('open')
  const message = once(socket, 'message')
  assert.equal(link.send('hello'), true)
  assert.equal(String((await message)[0]), 'hello')
  socket.send('no JSON')
  socket.send('7')
  await until(7)

  const closed = once(socket, 'close')
  link.want(false)
  assert.deepEqual({ heard, sent: link.send('late') }, { heard: ['open', 7, 'close'], sent: false })
  const [code, reason] = await closed
  assert.deepEqual([code, String(reason)], [1000, 'not needed'])
  await sleep(20)
  assert.deepEqual({ heard: heard.length, sockets: sockets.clients.size }, { heard: 3, sockets: 0 })
})

test('refused, it dials after waits that double', async (t) => {
  const refused = { refuses: true }
  const { address } = await server(t, { refuses: () => refused.refuses })
  const ended: boolean[] = []
  const { n, link, until } = await testLink(t, {
    url: () => address,
    onEnded: (_, opened) => ended.push(opened),
  })
  const waits: number[] = []
  const { after } = n.e
  t.mock.method(n.e, 'after', (ms: number, ...more: [string, () => unknown]) => {
    waits.push(ms)
    if (waits.length === 5) refused.refuses = false
    return after(ms, ...more)
  })
  link.want(true)
  await until('open')
  assert.deepEqual(waits, [5, 10, 20, 20, 20])
  assert.deepEqual(ended, [false, false, false, false, false])
})

test('no longer wanted while its address is made, it dials nobody', async (t) => {
  const { sockets, address } = await server(t)
  const { link } = await testLink(t, {
    async url() {
      await sleep(10)
      return address
    },
  })
  link.want(true)
  link.want(false)
  await sleep(40)
  assert.equal(sockets.clients.size, 0)
})

test('a socket from which nothing comes any more is ended and dialled again', async (t) => {
  const { sockets, address } = await server(t)
  const { n, link, heard, until: news } = await testLink(t, { url: () => address })
  const pings: (() => unknown)[] = []
  t.mock.method(n.e, 'every', (_ms: number, _what: string, ping: () => unknown) => {
    pings.push(ping)
    return () => {}
  })
  const connected: WebSocket[] = []
  let pinged = 0
  sockets.on('connection', (socket) => {
    connected.push(socket)
    socket.on('ping', () => pinged++)
  })
  link.want(true)
  for (const answered of [1, 2, 3]) {
    await until(() => pinged === answered)
    await sleep(20)
    if (answered < 3) pings[0]?.()
  }
  assert.deepEqual(heard, ['open'])

  connected[0]?.pause()
  pings[0]?.()
  pings[0]?.()
  await news('close')
  await until(() => connected.length === 2)
})

test('thrown off at once, it waits longer each time; after a link that held it begins anew', async (t) => {
  const { sockets, address } = await server(t)
  const { n, link } = await testLink(t, { url: () => address })
  let now = 0
  n.sw.wall = () => now
  sockets.on('connection', (socket) => socket.close())
  const waits: number[] = []
  const { after } = n.e
  t.mock.method(n.e, 'after', (ms: number, ...more: [string, () => unknown]) => {
    waits.push(ms)
    return after(ms, ...more)
  })
  link.want(true)
  await until(() => waits.length === 3)
  assert.deepEqual(waits, [5, 10, 20])
  n.sw.wall = () => (now += 60_000)
  await until(() => waits.length === 4)
  assert.equal(waits[3], 5)
})
