/*
 * Tests the OpenRouter provider with a fake service that answers by path, so requests sent side by
 * side need no fixed order. The tests cover the balance and key check, the facts a wire takes from
 * the listing, the exact request body, the later lookup of a cost, and errors inside a successful
 * response. The last two leave the provider aside and test the shared helpers that match model ids
 * to the listing and sort offers.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ListedModel } from '../facts/types.ts'
import { connectionTo, contextWith } from './fixtures/context.ts'
import { listedLike, newestFirst } from './listed-offers.ts'
import { openrouter } from './openrouter.ts'
import type { ChatBody, Offer } from './types.ts'

const conn = connectionTo('openrouter')
/**
 * The `response_format` and `tools` params are what make this model’s wire report structured
 * output and tools.
 */
const listed: ListedModel = {
  id: 'anthropic/claude-opus-4.5',
  name: 'Anthropic: Claude Opus 4.5',
  description: 'Writes.',
  created: 5,
  context: 1000,
  inputs: ['text'],
  outputs: ['text'],
  pricing: { prompt: 0.001, completion: 0.002 },
  params: ['tools', 'response_format'],
}

/** A service that answers by path; what was asked is kept. */
function service(answers: Record<string, () => Response>, models = [listed]) {
  const asked: { path: string; headers: Headers; body?: unknown }[] = []
  const { ctx, waits } = contextWith({
    models,
    fetch: async (url, init) => {
      const { pathname, search } = new URL(String(url))
      // The query stays part of the key, so a cost lookup is scripted as `/generation?id=g1`.
      const path = pathname.replace('/api/v1', '') + search
      const body = init?.body ? JSON.parse(String(init.body)) : undefined
      asked.push({ path, headers: new Headers(init?.headers), body })
      // A path without a script answers 500, so `service({})` stands for a service that is down.
      return answers[path]?.() ?? new Response('', { status: 500 })
    },
  })
  return { ctx, waits, asked }
}

/**
 * Leaving out `total_usage` drops the field from the JSON, which the provider reads as nothing
 * used.
 */
const credits = (total_credits: number, total_usage?: number) => () =>
  Response.json({ data: { total_credits, total_usage } })
const status = (code: number) => () => new Response('', { status: code })

// The balance is the lesser of the key’s limit and credits minus usage, rounded to cents and never
// below zero. So 10 − 3.456 = 6.544 gives 6.54, 1 − 2 gives 0, and 10 beside a limit of 2.5 gives
// 2.5. Rows without `/key` get a 500 there, and the account alone is enough. In the last two the
// key is accepted but no amount is told, so the balance is unknown rather than zero.
for (const [why, answers, money] of [
  ['to the cent', { '/credits': credits(10, 3.456) }, 6.54],
  ['never below nothing', { '/credits': credits(1, 2) }, 0],
  ['all when none was used', { '/credits': credits(10) }, 10],
  [
    'the key’s own limit, where that is less',
    { '/credits': credits(10), '/key': () => Response.json({ data: { limit_remaining: 2.5 } }) },
    2.5,
  ],
  [
    'unknown when the account can’t be read',
    { '/credits': status(500), '/key': () => Response.json({ data: {} }) },
    undefined,
  ],
  [
    'unknown for a key that only may ask models',
    { '/credits': status(403), '/key': () => Response.json({ data: {} }) },
    undefined,
  ],
] as [string, Record<string, () => Response>, number | undefined][]) {
  test(`the money left is ${why}`, async () => {
    const { ctx } = service(answers)
    const checked = await openrouter.check(conn, ctx)
    assert.equal(checked.money.kind === 'balance' ? checked.money.usd : undefined, money)
    assert.equal(checked.listed, 1)
  })
}

test('a key isn’t taken for a good one while the service fails', async () => {
  // Neither `/key` nor `/credits` can be read here. Passing the check would accept a key that
  // nobody has confirmed.
  await assert.rejects(openrouter.check(conn, service({}).ctx), {
    line: 'OpenRouter answered 500.',
  })
})

test('a refused key is told as such', async () => {
  const refused = { name: 'Refused', message: 'OpenRouter didn’t accept that key.' }
  // Both codes count as a refusal when `/key` gives them. On `/credits` a 403 alone doesn’t, as
  // the table above shows.
  for (const code of [401, 403]) {
    const { ctx } = service({ '/credits': status(code), '/key': status(code) })
    await assert.rejects(openrouter.check(conn, ctx), refused)
  }
  // A missing key and one copied in its shortened form, with an ellipsis, are refused when the
  // wire is made, before a chat is sent.
  for (const key of [undefined, 'sk-or-v1-12…89']) {
    const { ctx } = contextWith({ key: async () => key })
    await assert.rejects(async () => openrouter.words?.(conn, ctx, 'acme/m1'), refused)
  }
})

test('a wire knows what the listing tells of its model', async () => {
  const { ctx } = service({})
  const listedWire = await openrouter.words?.(conn, ctx, listed.id)
  assert.deepEqual(
    {
      price: listedWire?.price,
      structured: listedWire?.structured,
      tools: listedWire?.tools,
      caches: listedWire?.caches,
    },
    { price: { in: 0.001, out: 0.002 }, structured: true, tools: true, caches: true },
  )
  // For an unlisted model, tools are assumed to work but structured output isn’t, and the price is
  // null. `caches` depends on the `anthropic/` prefix of the id, not on the listing.
  const unknown = await openrouter.words?.(conn, ctx, 'acme/m1')
  assert.deepEqual(
    {
      price: unknown?.price,
      structured: unknown?.structured,
      tools: unknown?.tools,
      caches: unknown?.caches,
    },
    { price: null, structured: false, tools: true, caches: false },
  )
})

test('a call sends only what the service takes, with this model’s own reasoning', async () => {
  const { ctx, asked } = service({
    '/chat/completions': () => Response.json({ choices: [], usage: { cost: 0.1 } }),
  })
  const mine = [{ type: 'text', text: 'Hm.' }]
  const details = (model: string, details: object[]) => ({ wire: 'openrouter', model, details })
  const calls = [{ id: 'c', type: 'function', function: { name: 'look', arguments: '{}' } }]
  // The double cast lets the body hold fields that must not be passed on as they are, such as
  // `reasoning_effort`.
  const body = {
    model: 'acme/m1',
    messages: [
      { role: 'user', content: 'Hi' },
      { role: 'assistant', content: 'A', carry: [details('acme/m2', mine)] },
      { role: 'assistant', content: null, carry: [details('acme/m1', mine)] },
      {
        role: 'assistant',
        content: null,
        tool_calls: calls,
        carry: [details('acme/m1', []), details('acme/m1', mine)],
      },
      { role: 'tool', tool_call_id: 'c', content: 'Seen.' },
    ],
    stream_options: { include_usage: true },
    tools: [],
    reasoning: { effort: 'low' },
    reasoning_effort: 'low',
    response_format: { type: 'json_object' },
  } as unknown as ChatBody

  const wire = await openrouter.words?.(conn, ctx, 'acme/m1')
  await wire?.send(body)

  // The third message, with reasoning but neither text nor calls, is gone. Reasoning from m2 is
  // stripped, and the empty m1 entry is passed over for the next one that has details. The empty
  // `tools`, the `json_object` format and the stream options of an unstreamed call are left out
  // too.
  assert.deepEqual(asked[0]?.body, {
    model: 'acme/m1',
    messages: [
      { role: 'user', content: 'Hi' },
      { role: 'assistant', content: 'A' },
      { role: 'assistant', content: null, tool_calls: calls, reasoning_details: mine },
      { role: 'tool', tool_call_id: 'c', content: 'Seen.' },
    ],
    stream: false,
    reasoning: { effort: 'low' },
  })
  assert.equal(asked[0]?.headers.get('authorization'), 'Bearer the-key')
})

test('a cost that the answer doesn’t tell is looked up', async () => {
  // The first look gets a 404 and the second finds the cost.
  let looks = 0
  const { ctx, waits } = service({
    '/chat/completions': () => Response.json({ id: 'g1', choices: [] }),
    '/generation?id=g1': () =>
      ++looks < 2 ? status(404)() : Response.json({ data: { total_cost: 0.02 } }),
  })
  const wire = await openrouter.words?.(conn, ctx, 'acme/m1')
  const answer = await wire?.send({ model: 'acme/m1', messages: [] })
  assert.equal(answer?.cost, 0.02)
  // Each look is preceded by its wait, and the third one, of 1500, is skipped once the cost is
  // known.
  assert.deepEqual(waits, [500, 1000])
})

test('an error inside a 200 is an error, whatever was asked', async () => {
  const { ctx } = service({
    '/chat/completions': () => Response.json({ error: { code: 502, message: 'Upstream' } }),
  })
  const wire = await openrouter.words?.(conn, ctx, 'acme/m1')
  // A stream was asked for but plain JSON comes back, so the error must be noticed in that form
  // too.
  const answer = wire?.send({ model: 'acme/m1', messages: [], stream: true })
  await assert.rejects(async () => answer, { line: 'The model stopped with an error.' })
})

test('a maker’s model is found in the listing under other spellings', () => {
  const { ctx } = service({})
  // With a maker given, the bare id may use hyphens for the point and end in a date. The maker
  // still has to fit, so `openai` finds nothing. Without a maker the full listed id is found, but
  // a bare name isn’t.
  for (const [maker, id, found] of [
    ['anthropic', 'claude-opus-4.5', true],
    ['anthropic', 'claude-opus-4-5-20251101', true],
    ['openai', 'claude-opus-4-5-20251101', false],
    [undefined, 'anthropic/claude-opus-4.5', true],
    [undefined, 'claude-opus-4-5', false],
  ] as const) {
    assert.equal(listedLike(ctx.listing, maker, id) === listed, found, `${maker} ${id}`)
  }
})

test('offers are sorted by age, unknown ages last, equal ones as they came', () => {
  const offer = (id: string, created?: number) => ({ id, created }) as Offer
  // A `created` of 0 is a known age and comes before a missing one, so `b` precedes `a`; `c` and
  // `d` tie at 7 and keep their order.
  const sorted = newestFirst([offer('a'), offer('b', 0), offer('c', 7), offer('d', 7)])
  assert.deepEqual(
    sorted.map(({ id }) => id),
    ['c', 'd', 'b', 'a'],
  )
})
