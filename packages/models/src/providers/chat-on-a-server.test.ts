import assert from 'node:assert/strict'
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { openStore } from '#packages/store'
import { openaiServer } from '../../../../tests/fakes/openai-server.ts'
import { memoryKeychain } from '../core/memory-keychain.ts'
import { modelsCore } from '../core/models-core.ts'
import type { WireDelta } from './types.ts'

/** An address that only leads on to this one, as http does to https. */
async function leadingTo(t: TestContext, address: string) {
  const front = createServer(({ url = '' }, response) => {
    response.writeHead(301, { location: address + url.replace('/old', '') }).end()
  }).listen(0, '127.0.0.1')
  await once(front, 'listening')
  t.after(() => front.close())
  return `http://127.0.0.1:${(front.address() as AddressInfo).port}/old`
}

test('a server of one’s own is connected, answers a chat and is there after a restart', async (t) => {
  const server = await openaiServer({ key: 'the-key' })
  t.after(server.close)
  const home = await mkdtemp(join(tmpdir(), 'models-'))
  t.after(() => rm(home, { recursive: true }))
  const keychain = memoryKeychain()
  const start = () => {
    const store = openStore({ home })
    const models = modelsCore({ store, fetch, keychain, env: {}, mac: false })
    const end = () => {
      models.stop()
      store.close()
    }
    return { ...models, end }
  }

  const first = start()
  const input = { address: await leadingTo(t, server.address), name: 'My Box', key: 'the-key' }
  const conn = await first.providers.connect('address', input)
  const { id, listed, error, address } = conn
  assert.deepEqual(
    { id, listed, error, address },
    { id: 'my-box', listed: 1, error: undefined, address: server.address },
  )
  const { offers } = await first.providers.offersSoon('my-box')
  assert.ok(offers[0])
  const { model } = first.library.add(conn, offers[0])
  // The file is written at the end of the turn.
  await Promise.resolve()
  first.end()

  const { providers, library, ledger, end } = start()
  t.after(end)
  const libraryModel = library.get(model.id)
  const way = libraryModel && (await providers.wire(libraryModel))
  assert.ok(way)
  assert.deepEqual(
    { name: way.conn.name, model: way.wire.model, free: way.wire.free },
    { name: 'My Box', model: 'org/tiny', free: true },
  )
  assert.equal(ledger.monthOf('My Box'), undefined, 'it costs nothing')

  server.script({ text: ['Hi', '.'] })
  const heard: WireDelta[] = []
  const answer = await way.wire.send(
    { model: way.wire.model, messages: [{ role: 'user', content: 'hello there' }], stream: true },
    { onDelta: (piece) => heard.push(piece) },
  )
  assert.equal(answer.text, 'Hi.')
  assert.deepEqual(heard, [{ text: 'Hi' }, { text: '.' }])
})
