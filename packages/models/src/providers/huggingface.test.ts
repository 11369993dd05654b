import assert from 'node:assert/strict'
import { test } from 'node:test'
import { connectionTo, contextWith } from './fixtures/context.ts'
import { huggingface } from './huggingface.ts'
import type { OfferQuery } from './types.ts'

const conn = connectionTo('huggingface')
const served = (provider: string, input?: number, more = {}) => ({
  provider,
  status: 'live',
  ...(input !== undefined && { pricing: { input, output: input * 2 } }),
  ...more,
})
const ROUTED = [
  {
    id: 'Acme/Big-One',
    providers: [
      served('groq', 3),
      served('novita', 1, { supports_tools: true }),
      served('cheap', 0.1, { status: 'error' }),
      served('together'),
    ],
  },
  { id: 'acme/unpriced', providers: [served('acme')] },
  { id: 'acme/gone', providers: [served('groq', 1, { status: 'offline' })] },
]

const router = () => Response.json({ data: ROUTED })
const failing = () => new Response('', { status: 500 })

/** The hub and the router, answering by the end of the path; `asked` are the addresses. */
function services(answers: Record<string, () => Response> = {}) {
  const asked: URL[] = []
  const clock = { now: 1_800_000_000_000 }
  const { ctx } = contextWith({
    now: () => clock.now,
    async fetch(request) {
      const url = new URL(String(request))
      asked.push(url)
      const hub = url.searchParams.has('inference_provider') ? 'served' : 'all'
      const what = url.pathname === '/api/models' ? hub : url.pathname
      const answer = answers[what] ?? (what === '/v1/models' ? router : failing)
      return answer()
    },
  })
  return { ctx, asked, clock }
}

test('offers are what the live services run, at the cheapest price', async () => {
  const { ctx, asked, clock } = services()
  const [big, unpriced, ...more] = (await huggingface.offers?.(conn, ctx)) ?? []
  assert.deepEqual(
    { id: big?.id, name: big?.name, tokens: big?.tokens, through: big?.through },
    {
      id: 'Acme/Big-One',
      name: 'Big-One',
      tokens: { in: 1e-6, out: 2e-6 },
      through: ['Groq', 'Novita', 'Together'],
    },
  )
  assert.deepEqual(
    {
      price: unpriced?.price,
      tokens: unpriced?.tokens,
      through: unpriced?.through,
      inference: unpriced?.inference,
    },
    { price: null, tokens: undefined, through: ['Acme'], inference: true },
  )
  assert.equal(more.length, 0)

  await huggingface.offers?.(conn, ctx)
  assert.equal(asked.length, 1, 'the router is read once a day')
  clock.now += 86_400_000
  await huggingface.offers?.(conn, ctx)
  assert.equal(asked.length, 2)
})

test('a router that fails is no empty list, and is asked again', async () => {
  const { ctx, asked } = services({ '/v1/models': failing })
  const offers = async () => huggingface.offers?.(conn, ctx)
  await assert.rejects(offers, { line: 'Hugging Face answered 500.' })
  await assert.rejects(offers)
  assert.equal(asked.length, 2)
  const wire = await huggingface.words?.(conn, ctx, 'acme/big-one')
  assert.deepEqual(
    { price: wire?.price, tools: wire?.tools },
    { price: null, tools: false },
    'chats go on without it',
  )
})

for (const [model, sent, million, why] of [
  ['acme/big-one', 'acme/big-one:cheapest', 1, 'the cheapest'],
  ['Acme/Big-One:novita', 'Acme/Big-One:novita', 1, 'that service’s price'],
  ['acme/big-one:groq', 'acme/big-one:groq', 3, 'that service’s price'],
  ['Acme/Big-One:fastest', 'Acme/Big-One:fastest', 3, 'the dearest, which it may be'],
  ['Acme/Big-One:together', 'Acme/Big-One:together', 3, 'the dearest: that service tells none'],
] as const) {
  test(`a call to ${model} goes out as ${sent} for ${why}`, async () => {
    const { ctx, asked } = services({
      '/v1/chat/completions': () => Response.json({ choices: [{ message: { content: 'Hi.' } }] }),
    })
    const wire = await huggingface.words?.(conn, ctx, model)
    const price = { in: million / 1e6, out: (million * 2) / 1e6 }
    assert.deepEqual(
      { model: wire?.model, tools: wire?.tools, price: wire?.price },
      { model: sent, tools: true, price },
    )
    const answer = await wire?.send({ model: sent, messages: [] })
    assert.equal(answer?.text, 'Hi.')
    assert.equal(asked.at(-1)?.pathname, '/v1/chat/completions')
  })
}

const searchAnswers = {
  served: () =>
    Response.json([
      { id: 'acme/unpriced', lastModified: '2026-01-02T00:00:00Z', downloads: 7 },
      { id: 'acme/new', inferenceProviderMapping: [served('groq', 9), { provider: 'x' }] },
      { id: 'acme/big-one' },
    ]),
  all: () =>
    Response.json(Array.from({ length: 500 }, (_, at) => ({ id: at ? `acme/${at}` : 'acme/new' }))),
}

for (const [why, query, ids, shown] of [
  ['what runs first', {}, ['acme/unpriced', 'acme/new', 'acme/big-one', 'acme/1'], 53],
  ['only what runs', { inference: true }, ['acme/unpriced', 'acme/new', 'acme/big-one'], 3],
  [
    'the cheapest first, the unpriced last',
    { order: 'cheapest' },
    ['acme/big-one', 'acme/new', 'acme/unpriced', 'acme/1'],
    53,
  ],
] as [string, Partial<OfferQuery>, string[], number][]) {
  test(`a search shows ${why}`, async () => {
    const { ctx, asked } = services(searchAnswers)
    const answer = await huggingface.search?.(conn, ctx, { words: ' a&b ', ...query })
    assert.deepEqual(
      answer?.offers.slice(0, 4).map(({ id }) => id),
      ids,
    )
    assert.equal(answer?.offers.length, shown)
    assert.deepEqual(
      { total: answer?.total, running: answer?.running, more: answer?.more },
      { total: 500, running: 3, more: true },
    )
    assert.equal(asked[0]?.searchParams.get('search'), 'a&b')
  })
}

test('a model that only the hub lists is asked for there', async () => {
  const hub = (answer: () => Response) => services({ '/api/models/acme/new': answer }).ctx
  const runs = (answer: () => Response) => huggingface.runs?.(conn, hub(answer), 'acme/new')
  const mapped = (inferenceProviderMapping: object) => () =>
    Response.json({ id: 'acme/new', inferenceProviderMapping })
  assert.equal(await runs(mapped({ groq: { status: 'live' } })), true)
  assert.equal(await runs(mapped({ groq: { status: 'staging' } })), false)
  assert.equal(await runs(() => new Response('', { status: 404 })), false)
  await assert.rejects(async () => runs(failing))
})

test('a refused token is told, any other answer isn’t held against it', async () => {
  const whoami = (answer: Response) => services({ '/api/whoami-v2': () => answer }).ctx
  await assert.rejects(huggingface.check(conn, whoami(new Response('', { status: 401 }))), {
    name: 'Refused',
    fix: 'Copy the key again from huggingface.co/settings/tokens and paste it here.',
  })
  assert.deepEqual(await huggingface.check(conn, whoami(Response.json({ name: 'ada' }))), {
    money: { kind: 'none' },
    who: 'ada',
  })
})
