import assert from 'node:assert/strict'
import { after, before, test } from 'node:test'
import { openaiServer } from '../../../../tests/fakes/openai-server.ts'
import { address } from './address.ts'
import { Refused } from './errors.ts'
import { connectionTo, contextWith } from './fixtures/context.ts'
import type { WireDelta } from './types.ts'

const models = ['org/team/tiny', 'text-embedding-3', 'whisper-1']
let server: Awaited<ReturnType<typeof openaiServer>>
before(async () => {
  server = await openaiServer({ models, key: 'the-key' })
})
after(() => server.close())

const { ctx } = contextWith({ fetch })
const box = () => connectionTo('address', { name: 'My Box', address: server.address })

test('an address lists its models that write', async () => {
  assert.equal((await address.check(box(), ctx)).listed, 3)
  const offers = await address.offers?.(box(), ctx)
  assert.deepEqual(
    offers?.map(({ id, name, price }) => [id, name, price?.usd]),
    [['org/team/tiny', 'tiny', 0]],
  )
  await assert.rejects(
    address.check({ ...box(), key: false }, ctx),
    (error) => error instanceof Refused && error.message === 'My Box didn’t accept that key.',
  )
  await assert.rejects(address.check({ ...box(), address: `${server.address}/old` }, ctx), {
    line: 'My Box answered 404.',
    status: 502,
  })
})

test('a key goes to no other computer than the one it was given for', async () => {
  for (const [given, led] of [
    ['https://box.test/v1', 'https://other.test/v1'],
    ['https://box.test/v1', 'http://box.test/v1'],
  ] as const) {
    const asked: unknown[] = []
    const { ctx } = contextWith({
      async fetch(url) {
        asked.push(url)
        return Object.defineProperty(Response.json([]), 'url', { value: `${led}/models` })
      },
    })
    await assert.rejects(address.check({ ...box(), address: given }, ctx), {
      line: 'My Box leads to another address.',
      detail: led,
    })
    assert.deepEqual(asked, [`${given}/models`])
    const open = await address.check({ ...box(), address: given, key: false }, ctx)
    assert.equal(open.address, led)
  }
})

test('lists come in three shapes', async () => {
  for (const [body, ids] of [
    [{ models: [{ name: 'a' }] }, ['a']],
    [[{ id: 'b' }], ['b']],
    [{ status: 'ok' }, []],
  ] as const) {
    const { ctx } = contextWith({ fetch: async () => Response.json(body) })
    assert.deepEqual(
      (await address.offers?.(box(), ctx))?.map(({ id }) => id),
      ids,
    )
  }
})

test('a model there streams, calls tools and can be stopped', async () => {
  const wire = await address.words?.(box(), ctx, 'org/team/tiny')
  assert.ok(wire)
  server.script(
    { text: ['One', ' two'], calls: [{ name: 'search', arguments: { words: 'cats' } }] },
    { text: 'Part one', hangs: true },
  )
  const body = {
    model: wire.model,
    messages: [
      { role: 'user', content: 'Hello' },
      { role: 'assistant', content: '' },
      { role: 'user', content: 'Still there?' },
    ],
    stream: true,
    stream_options: { include_usage: true },
  } satisfies Parameters<typeof wire.send>[0]

  const answer = await wire.send(body)
  assert.equal(answer.text, 'One two')
  assert.deepEqual(answer.calls, [{ id: 'call_1', name: 'search', arguments: '{"words":"cats"}' }])
  assert.deepEqual(answer.usage, { in: 10, out: 5 })
  const sent = server.chats[0]?.messages.map(({ content }) => content)
  assert.deepEqual(sent, ['Hello', 'Still there?'], 'services refuse an empty answer')

  const stop = new AbortController()
  const heard = (_piece: WireDelta) => stop.abort()
  const stopped = await wire.send(body, { signal: stop.signal, onDelta: heard })
  assert.deepEqual(
    { text: stopped.text, finish: stopped.finish },
    { text: 'Part one', finish: 'stopped' },
  )
})
