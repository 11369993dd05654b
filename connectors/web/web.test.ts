import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Caller } from '#packages/contracts'
import { testConnector } from '../src/test-connector.ts'
import { connectorSuite } from '../src/test-suite.ts'

const FOLDER = import.meta.dirname
const HOST = '203.0.113.7'
const AGENT: Caller = { origin: 'chat', agent: 'chat' }

connectorSuite(FOLDER, {})

const html = { headers: { 'content-type': 'text/html; charset=latin1' } }
const pageOf = (letters: number) => new Response('é'.repeat(letters))

for (const [why, answer, expected] of [
  [
    'a page',
    () => new Response('<title>Café</title><p>Tea', html),
    { summary: 'Read “Café”', data: { link: `https://${HOST}/a`, title: 'Café', text: 'Tea' } },
  ],
  [
    'one that doesn’t say what it is',
    () => new Response(new TextEncoder().encode('\n<!DOCTYPE html><p>Tea</p>')),
    { summary: `Read ${HOST}`, data: { link: `https://${HOST}/a`, title: '', text: 'Tea' } },
  ],
  [
    'JSON as it is',
    () => Response.json({ a: '<b>' }),
    {
      summary: `Read ${HOST}`,
      data: { link: `https://${HOST}/a`, title: '', text: '{"a":"<b>"}' },
    },
  ],
  [
    'a whole text',
    () => pageOf(40_000),
    { summary: `Read ${HOST}`, cut: undefined, letters: 40_000 },
  ],
  [
    'one letter more',
    () => pageOf(40_001),
    { summary: `Read ${HOST} (the start of it)`, cut: true, letters: 40_000 },
  ],
  [
    'a picture',
    () => new Response('', { headers: { 'content-type': 'image/png; a=b' } }),
    { status: 415, line: 'That link is a file (image/png), not a page.' },
  ],
  [
    'no page',
    () => new Response('', { status: 404 }),
    { status: 404, line: `${HOST} said no (404).` },
  ],
  [
    'a broken site',
    () => new Response('', { status: 500 }),
    { status: 502, line: `${HOST} said no (500).` },
  ],
  ['a page cut off on its way', brokenOff, { status: 502, line: `${HOST} didn’t answer.` }],
] as const) {
  test(`web.read: ${why}`, async (t) => {
    const { call } = await testConnector(t, FOLDER, { service: answer })
    const read = call('web.read', { link: `${HOST}/a` })
    if ('status' in expected) return assert.rejects(read, expected)
    const { summary, data } = await read
    const { text, cut } = data as { text: string; cut?: true }
    const result = 'data' in expected ? { summary, data } : { summary, cut, letters: text.length }
    assert.deepEqual(result, expected)
  })
}

test('a link is read over https unless it says otherwise, or it is none', async (t) => {
  const { call, requests } = await testConnector(t, FOLDER, { service: () => new Response('') })
  await call('web.read', { link: `HTTP://${HOST}/` })
  await assert.rejects(call('web.read', { link: 'my notes.txt' }), {
    status: 400,
    line: '“my notes.txt” isn’t a link.',
  })
  assert.deepEqual(
    requests.map(({ url }) => url),
    [`http://${HOST}/`],
  )
})

test('a page without an end is fetched only as far as it is read', async (t) => {
  let sent = 0
  let cancelled = false
  const endless = () =>
    new ReadableStream({
      pull: (stream) => {
        stream.enqueue(new Uint8Array(500_000).fill(97))
        sent += 500_000
      },
      cancel: () => {
        cancelled = true
      },
    })
  const { call } = await testConnector(t, FOLDER, { service: () => new Response(endless()) })
  await call('web.read', { link: HOST })
  assert.deepEqual({ cancelled, tooMuch: sent > 4_000_000 }, { cancelled: true, tooMuch: false })
})

test('only links that the person gave lead into their own network', async (t) => {
  const { e, requests } = await testConnector(t, FOLDER, {
    service: ({ url }) =>
      url.includes(HOST) ? Response.redirect('http://localhost:81/') : new Response('private'),
  })
  const local = 'http://localhost:80/'
  const refused = { status: 403, line: /^localhost is an address of this computer/ }
  for (const [caller, link, isRead] of [
    [{ origin: 'button', user: true }, local, true],
    [{ origin: 'app', app: 'spaces' }, local, true],
    [{ origin: 'app', app: 'spaces', agent: 'automation' }, local, false],
    [{ origin: 'app', app: 'spaces', space: { id: 'sp1', folder: '/' } }, local, false],
    [AGENT, local, false],
    [{ origin: 'schedule' }, local, false],
    [{ origin: 'button', user: true }, HOST, false],
  ] as const) {
    const requestsBefore = requests.length
    const read = e.dispatch('web.read', { link }, caller)
    if (isRead) assert.equal((await read).state, 'done')
    else await assert.rejects(read, refused)
    const near = requests.slice(requestsBefore).filter(({ url }) => url.includes('localhost'))
    assert.equal(near.length, isRead ? 1 : 0, JSON.stringify(caller))
  }
})

test('a search runs on the quick model that searches the web, and is charged once', async (t) => {
  const { e, model } = await testConnector(t, FOLDER)
  model.script({ text: '', usage: { prompt_tokens: 9, completion_tokens: 9, cost: 0.02 } })
  const run = e.runs.start({ app: 'chat', function: 'chat.start', origin: 'chat', what: 'Chat' })
  const words = `${'tea '.repeat(15)}time`
  const card = await e.dispatch('web.search', { words }, { ...AGENT, run: run.id })
  assert.deepEqual(
    { summary: card.summary, data: card.data, cost: card.cost },
    {
      summary: `Searched the web for “${words.slice(0, 58).trim()}…”`,
      data: { text: 'no results' },
      cost: 0.02,
    },
  )
  assert.equal(e.runs.costOf(run.id), 0.02)
  const { model: asked } = (await model.asked(1)) as { model: string }
  assert.match(asked, /haiku.*:online$/)
})

function brokenOff() {
  const body = new ReadableStream({ start: (stream) => stream.error(new TypeError('cut')) })
  return new Response(body, html)
}
