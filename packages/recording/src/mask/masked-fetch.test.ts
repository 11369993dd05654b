import assert from 'node:assert/strict'
import { test } from 'node:test'
import { Mask } from './mask.ts'
import { maskedFetch, requestOut } from './masked-fetch.ts'

const mask = new Mask({
  rows: [{ kind: 'value', real: ['Adams & Co', 'harbor'], demo: ['Lumenfold', 'mira'] }],
})

test('the world is asked in real values and answers in demo ones', async () => {
  const dispatcher = {}
  const fetch = maskedFetch(async (url, init) => {
    const headers = new Headers(init?.headers)
    assert.deepEqual(
      { url, body: init?.body, who: headers.get('x-who'), length: headers.get('content-length') },
      { url: 'https://a.example/harbor', body: '{"to":"harbor"}', who: 'harbor', length: null },
    )
    assert.equal((init as { dispatcher?: object }).dispatcher, dispatcher)
    return new Response('{"from":"harbor"}', {
      status: 201,
      headers: { 'content-type': 'application/json', 'content-length': '17', by: 'harbor' },
    })
  }, mask)
  const headers = { 'x-who': 'mira', 'content-length': '13' }
  const init = { method: 'POST', headers, body: '{"to":"mira"}', dispatcher } as RequestInit
  const answer = await fetch('https://a.example/mira', init)
  assert.deepEqual(
    { status: answer.status, headers: [...answer.headers], body: await answer.text() },
    {
      status: 201,
      headers: [
        ['by', 'mira'],
        ['content-type', 'application/json'],
      ],
      body: '{"from":"mira"}',
    },
  )
})

test('a stream is swapped as it comes, wherever its bytes are cut', async () => {
  const bytes = new TextEncoder().encode('data: {"delta":"é har"}\n\ndata: {"delta":"bor"}')
  const fetch = maskedFetch(async () => {
    const body = new ReadableStream({
      start(stream) {
        for (const byte of bytes) stream.enqueue(Uint8Array.of(byte))
        stream.close()
      },
    })
    return new Response(body, { headers: { 'content-type': 'text/event-stream' } })
  }, mask)
  const answer = await fetch('https://a.example')
  assert.equal(await answer.text(), 'data: {"delta":"é mira"}\n\ndata: {"delta":""}')
})

test('a stream that is given up is given up at the world', async () => {
  const reason = Promise.withResolvers<unknown>()
  const body = new ReadableStream({ cancel: reason.resolve })
  const headers = { 'content-type': 'text/event-stream' }
  const answer = await maskedFetch(
    async () => new Response(body, { headers }),
    mask,
  )('https://a.example')
  await answer.body?.cancel('enough')
  assert.equal(await reason.promise, 'enough')
})

test('a failure is told in demo values', async () => {
  for (const error of [
    new TypeError('no harbor', { cause: new Error('harbor') }),
    new DOMException('no harbor', 'TimeoutError'),
  ]) {
    const { name } = error
    const failing = maskedFetch(() => Promise.reject(error), mask)
    await assert.rejects(failing('https://a.example'), (thrown: Error) => {
      assert.deepEqual([thrown.name, thrown.message], [name, 'no mira'])
      assert.doesNotMatch(`${thrown.stack} ${thrown.cause}`, /harbor/)
      return true
    })
  }
})

test('each kind of body goes out in real values', async () => {
  const bodyOf = async (body: BodyInit, headers?: HeadersInit) =>
    (await requestOut('https://a.example', { method: 'POST', body, headers }, mask)).init?.body
  const form = new FormData()
  form.append('mira', 'mira')
  form.append('file', new File(['mira'], 'mira.txt'))
  const real = (await bodyOf(form)) as FormData
  assert.deepEqual(
    [real.get('harbor'), (real.get('file') as File).name, await (real.get('file') as File).text()],
    ['harbor', 'mira.txt', 'mira'],
  )
  const query = new URLSearchParams({ q: 'Lumenfold' })
  assert.equal(String(await bodyOf(query)), 'q=Adams+%26+Co')
  const formType = { 'content-type': 'application/x-www-form-urlencoded' }
  assert.equal(await bodyOf('q=Lumenfold&n=a+b', formType), 'q=Adams%20%26%20Co&n=a+b')
  assert.deepEqual(await bodyOf(Buffer.from('to mira')), new TextEncoder().encode('to harbor'))
  const picture = Buffer.from([0xff, 0xd8])
  assert.equal(await bodyOf(picture), picture)
})

test('an address and a request object go out in real values', async () => {
  const request = new Request('https://a.example/mira', { method: 'POST', body: 'mira' })
  const { url, init } = await requestOut(request, { method: undefined, redirect: 'manual' }, mask)
  const { method, redirect, body } = init ?? {}
  assert.deepEqual(
    { url, method, redirect, body: new TextDecoder().decode(body as Uint8Array) },
    { url: 'https://a.example/harbor', method: 'POST', redirect: 'manual', body: 'harbor' },
  )
  const search = await requestOut('https://a.example/?q=Lumenfold&n=1', undefined, mask)
  assert.deepEqual(search, { url: 'https://a.example/?q=Adams%20%26%20Co&n=1' })
  const plain = new URL('https://a.example/other')
  assert.deepEqual(await requestOut(plain, undefined, mask), { url: plain })
})
