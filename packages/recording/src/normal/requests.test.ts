import assert from 'node:assert/strict'
import { test } from 'node:test'
import { digest } from './digest.ts'
import { isLocal, whoOf } from './hosts.ts'
import { execRequest, normaliseFetch, spawnRequest } from './requests.ts'

const URL_ = 'https://example.com/'
const BYTES = new Uint8Array([1, 2, 3])
const bytes = digest(BYTES)

test('a request is told by its method, place, query, type and body', async () => {
  const request = new Request(`${URL_}a%20b?z=1&a=2&a=3&key=k&state=x&redirect_uri=app`, {
    method: 'post',
    headers: { 'Content-Type': 'application/json; charset=utf-8', 'x-more': '1' },
    body: '{"b":1,"a":{"token":"t"}}',
  })
  const normal = {
    method: 'POST',
    host: 'example.com',
    path: '/a b',
    query: { a: ['2', '3'], redirect_uri: 'app', state: '<nonce>', z: '1' },
    type: 'application/json',
    body: { a: {}, b: 1 },
  }
  assert.deepEqual(await normaliseFetch(request, undefined, {}), normal)
  assert.equal(await request.text(), '{"b":1,"a":{"token":"t"}}', 'the request can still be sent')
  assert.deepEqual(await normaliseFetch(new URL(URL_), undefined, {}), {
    method: 'GET',
    host: 'example.com',
    path: '/',
  })
  await assert.rejects(normaliseFetch('no address', undefined, {}), TypeError)
})

const form = new FormData()
form.set('password', 'x')
form.set('says', 'at 2027-01-01 13:22')
form.set('file', new File([BYTES], 'a.bin', { type: 'image/png' }))

for (const [kind, body, normal] of [
  ['a form’s text', 'a=1%202&password=x', { a: '1 2' }],
  ['a form', new URLSearchParams({ a: '1' }), { a: '1' }],
  ['a text', 'hello & more', 'hello & more'],
  ['long ids', '{"id":12345678901234567891}', { id: '12345678901234567891' }],
  ['a part of a buffer', new Uint8Array([0, 1, 2, 3]).subarray(1), { bytes }],
  ['a blob', new Blob([BYTES]), { bytes }],
  [
    'parts',
    form,
    { form: { says: 'at <time>', file: { name: 'a.bin', type: 'image/png', bytes } } },
  ],
  ['a stream', new ReadableStream(), { unread: '[object ReadableStream]' }],
] as const) {
  test(`the body of ${kind}`, async () => {
    const request = await normaliseFetch(URL_, { method: 'POST', body }, {})
    assert.deepEqual(request.body, normal)
  })
}

test('a program is told by its name, wherever it lies', () => {
  assert.deepEqual(
    execRequest(
      '/opt/bin/gh',
      ['/usr/bin/ffmpeg', 'node:/bin/node', 'my ffmpeg'],
      { input: '' },
      {},
    ),
    {
      args: ['<ffmpeg>', 'node:<node>', 'my ffmpeg'],
      cmd: 'gh',
      input: '',
    },
  )
  assert.deepEqual(spawnRequest('x', [], { plain: false, lines: /\r?\n/ }, {}), {
    args: [],
    cmd: 'x',
    lines: String.raw`/\r?\n/`,
  })
})

test('hosts belong to services, or to themselves', () => {
  assert.deepEqual(
    ['api.OpenRouter.ai', 'raw.githubusercontent.com', 'Example.com:81'].map(whoOf),
    ['openrouter', 'github', 'example.com:81'],
  )
  assert.deepEqual(['http://[::1]:3/', 'http://127.0.0.1', URL_].map(isLocal), [true, true, false])
})
