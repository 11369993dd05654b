import assert from 'node:assert/strict'
import { once } from 'node:events'
import type { IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { type TestContext, test } from 'node:test'
import { type WebSocket, WebSocketServer } from 'ws'
import { routeBytes, verify } from '#packages/contracts/tessary-crypto.ts'
import { chainOf, writeChain } from '../device/records.ts'
import { writeSettings } from '../device/settings.ts'
import { listRelay, testDevice, testList, testPerson } from '../test-home.ts'
import { reconcile } from './reconcile.ts'

async function connecting(t: TestContext) {
  const sockets = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  await once(sockets, 'listening')
  t.after(() => {
    for (const socket of sockets.clients) socket.terminate()
    sockets.close()
  })
  const home = await testPerson(t, 'ada')
  const relay = listRelay()
  home.n.sw.fetch = relay.fetch
  const { port } = sockets.address() as AddressInfo
  writeSettings(home.n, { origin: `http://127.0.0.1:${port}` })
  return { ...home, relay, sockets, me: testDevice('mac', home.me.secret) }
}

test('a device that another one took off the list connects once and lets go', async (t) => {
  const { n, relay, sockets, me } = await connecting(t)
  reconcile(n)
  assert.equal(typeof n.link, 'undefined')

  const other = testDevice('mac')
  relay.lists.ada = testList('ada', [other], [other, me], [other])
  writeChain(n, relay.lists.ada.slice(0, 2))
  const connected = once(sockets, 'connection')
  reconcile(n)
  const [socket, request] = (await connected) as [WebSocket, IncomingMessage]
  const { searchParams } = new URL(request.url ?? '', 'http://relay')
  const signed = routeBytes(me.id, {
    method: 'GET',
    path: '/connect',
    time: Number(searchParams.get('x-time')),
  })
  assert.ok(verify(me.signPub, signed, searchParams.get('x-signature') ?? ''))

  const [code] = await once(socket, 'close')
  assert.deepEqual(
    { code, links: chainOf(n).length, on: n.link?.isOpen() },
    {
      code: 1000,
      links: 3,
      on: false,
    },
  )
})

test('the computer is kept awake while the link is up, if the person wants that', async (t) => {
  const { n, relay, sockets, me } = await connecting(t)
  const started: string[] = []
  n.sw.start = (command) => {
    started.push(command)
    return { stop: () => started.push('stopped') }
  }
  relay.lists.ada = testList('ada', [me], [me, testDevice()])
  writeChain(n, relay.lists.ada)
  const { origin } = n.h.settings.get('tessary', { origin: '' })
  writeSettings(n, { origin, awake: true })
  reconcile(n)
  assert.deepEqual(started, [])
  const [socket] = (await once(sockets, 'connection')) as [WebSocket]
  await once(socket, 'ping')
  assert.equal(started.length, 1)
  writeSettings(n, { origin })
  reconcile(n)
  assert.equal(started[1], 'stopped')
})
