import assert from 'node:assert/strict'
import { test } from 'node:test'
import { z } from 'zod'
import { Answered, type ModelRun } from '#packages/models'
import { createLlm } from './create-llm.ts'
import { type FakeParts, fakeModels, fakeRun, model } from './fixtures/fake-models.ts'
import { Stopped } from './stopped.ts'

const contract = { system: 'Count.', schema: z.object({ n: z.number() }) }
const usage = { in: 10, out: 2 }
const HELLO = { text: 'hello', usage, cost: 0.25 }
const FITS = { text: '{"n": 3}', usage, cost: 0.5 }

function ask(parts: FakeParts, options = {}) {
  const { models, sent, priced } = fakeModels(parts)
  const { run, noted } = fakeRun()
  const runOptions = { model: 'maker/one', run, ...options }
  const result = createLlm({ models }).run('quick', contract, { what: 'sheep' }, runOptions)
  return { result, sent, priced, noted }
}

test('an answer that doesn’t fit goes back with its problems, and both are paid', async () => {
  const { result, sent, noted } = ask({ answers: [HELLO, FITS] })
  assert.deepEqual(await result, {
    value: { n: 3 },
    cost: 0.75,
    model: 'maker/one',
    usage: { in: 20, out: 4 },
    tries: 2,
  })
  assert.deepEqual(sent[1]?.messages.slice(1), [
    { role: 'user', content: '{\n "what": "sheep"\n}' },
    { role: 'assistant', content: 'hello' },
    {
      role: 'user',
      content:
        'That answer has these problems:\n- The answer was not JSON (no JSON in the answer).\nAnswer again, with all of them fixed.',
    },
  ])
  assert.deepEqual(noted.cost, [0.75])
  assert.deepEqual(noted.providers, [
    ['OpenRouter', { id: 'maker/one', name: 'one', logo: 'maker' }],
  ])
})

test('an empty answer isn’t sent back: services refuse a message that says nothing', async () => {
  const { result, sent } = ask({ answers: [{ ...HELLO, text: '' }, FITS] })
  assert.equal((await result).tries, 2)
  assert.deepEqual(
    sent[1]?.messages.map(({ role }) => role),
    ['system', 'user', 'user'],
  )
})

const offline = new Error('offline')
for (const [why, second, failure, cost] of [
  [
    'the second doesn’t fit',
    { ...HELLO, text: '{"n": "3"}' },
    /^one’s answer didn’t fit, twice\.$/,
    0.5,
  ],
  ['the second never comes', offline, /^one’s answer broke off\.$/, 0.25],
  [
    'the second breaks off',
    { ...HELLO, breaks: new Error('cut') },
    /^one’s answer broke off\.$/,
    0.5,
  ],
  ['the second is an error', new Answered({ code: 9 }), /^one didn’t answer\.$/, 0.25],
  ['the second can’t be priced', { text: '', finish: 'stopped' }, /^Stopped\.$/, 0.25],
] as const) {
  test(`what an answer cost is kept when ${why}`, async () => {
    const { result, noted } = ask({ answers: [HELLO, second] })
    await assert.rejects(result, { message: failure })
    assert.deepEqual(noted.cost, [cost])
  })
}

test('a stopped call carries what was said until then', async () => {
  const { result, noted } = ask({ answers: [{ ...HELLO, finish: 'stopped' }] })
  await assert.rejects(result, (error) => {
    assert(error instanceof Stopped)
    assert.equal(error.status, 499)
    const { text, cost, finish } = error.said
    assert.deepEqual({ text, cost, finish }, { text: 'hello', cost: 0.25, finish: 'stopped' })
    return true
  })
  assert.deepEqual(noted.cost, [0.25])
})

test('a contract’s own check speaks as the schema does', async () => {
  const { models, sent } = fakeModels({ answers: [FITS, { text: '{"n": 4}' }] })
  const even = { ...contract, check: ({ n }: { n: number }) => (n % 2 ? `${n} is odd` : undefined) }
  const { value } = await createLlm({ models }).run('quick', even, 'x', {
    model: 'maker/one',
    run: 'charged elsewhere',
  })
  assert.deepEqual(value, { n: 4 })
  assert.match(String(sent[1]?.messages.at(-1)?.content), /\n- 3 is odd\n/)
})

for (const [why, schema, strict] of [
  ['all required', z.object({ a: z.array(z.object({ b: z.string() })) }), true],
  [
    'an optional property deep inside',
    z.object({ a: z.array(z.object({ b: z.string().optional() })) }),
    false,
  ],
  ['an open record', z.object({ a: z.record(z.string(), z.string()) }), false],
] as const) {
  test(`a schema with ${why} is sent ${strict ? '' : 'not '}strict`, async () => {
    const { models, sent } = fakeModels({ answers: [{ text: '{"a": []}' }, { text: '{"a": {}}' }] })
    const llm = createLlm({ models })
    await llm.run('quick', { system: '', schema: schema as z.ZodType }, '', {
      model: 'maker/one',
      run: 'charged elsewhere',
    })
    assert.equal(sent[0]?.response_format?.json_schema.strict, strict)
  })
}

test('a wire without structured output is told the schema in words', async () => {
  const { result, sent } = ask({ answers: [FITS], wire: { structured: false } })
  await result
  assert.equal(sent[0]?.response_format, undefined)
  assert.match(
    String(sent[0]?.messages[0]?.content),
    /^Count\.\n\nAnswer with one JSON value and nothing else, fitting this JSON Schema:\n\{"type":"object".*\}$/,
  )
})

test('the thinking that the person set for the writer goes along, unless the call names its own', async () => {
  const writer = { model: 'maker/one', effort: 'low' } as const
  const { models, sent } = fakeModels({ writer, answers: [FITS, FITS, FITS] })
  const llm = createLlm({ models })
  const run = 'charged elsewhere'
  await llm.run('writer', contract, '', { run })
  await llm.run('writer', contract, '', { run, effort: 'high' })
  await llm.run('writer', contract, '', { run, model: 'maker/one' })
  assert.deepEqual(
    sent.map(({ reasoning }) => reasoning?.effort),
    ['low', 'high', undefined],
  )
})

test('the thinking that the person set for the built-in model goes along', async () => {
  const writer = { helper: 'builtin', effort: 'low' } as const
  const { models, sent } = fakeModels({ writer, answers: [FITS] })
  const shipped = { model: 'maker/one', provider: 'openrouter', runner: { model: 'maker/one' } }
  models.library.forRole = () => shipped as ModelRun
  await createLlm({ models }).run('writer', contract, '', { run: 'charged elsewhere' })
  assert.equal(sent[0]?.reasoning?.effort, 'low')
})

test('the month’s limit holds before anything is sent', async () => {
  // 2 tokens of system words and 6 of input at $0.001, 100 of answer at $0.01.
  const { result, sent, priced, noted } = ask({ left: 1 }, { maxTokens: 100 })
  await assert.rejects(result, { message: 'The month is used up.', fix: 'Wait.', status: 402 })
  assert.deepEqual(priced, [{ dollars: 1.008, provider: 'openrouter' }])
  assert.deepEqual({ sent, cost: noted.cost }, { sent: [], cost: [] })
})

test('a model without a price doesn’t run, a free wire always does', async () => {
  const library = [model('maker/one', ['openrouter'], { price: null, tokens: undefined })]
  await assert.rejects(ask({ library, wire: { price: null } }).result, {
    message: 'The price of one on OpenRouter can’t be told, so it doesn’t run.',
    status: 402,
  })
  const free = ask({ library, wire: { free: true }, answers: [FITS], left: -1 })
  assert.equal((await free.result).cost, 0)
})

test('a free run’s price isn’t what another connection charges', async () => {
  const free = { provider: 'home', model: 'one', price: null, tier: 'free', at: 0 } as const
  const one = model('maker/one', ['openrouter'], { price: { usd: 0, per: 'message' } })
  const library = [{ ...one, runs: [free, ...one.runs], tokens: { in: 0, out: 0 } }]
  const { result } = ask({ library, wire: { price: null } }, { model: '@openrouter/maker/one' })
  await assert.rejects(result, { status: 402 })
})

const NONE = 'one doesn’t take a thinking setting; it answered as usual.'
const NOT_HERE = 'OpenRouter doesn’t take a thinking setting for one; it answered as usual.'
for (const [thinking, efforts, effort, body, note] of [
  ['reasoning', true, 'off', { reasoning: { effort: 'none' } }, undefined],
  ['reasoning', true, 'max', { reasoning: { effort: 'high' } }, undefined],
  ['reasoning', false, 'low', {}, NONE],
  ['reasoning_effort', true, 'low', { reasoning_effort: 'low' }, undefined],
  ['reasoning_effort', true, 'off', {}, undefined],
  ['reasoning_effort', false, 'low', {}, NOT_HERE],
  ['anthropic', true, 'off', { reasoning_effort: 'off' }, undefined],
  [null, true, 'low', {}, NOT_HERE],
] as const) {
  test(`thinking ${effort} on ${thinking}, efforts: ${efforts}`, async () => {
    const library = [model('maker/one', ['openrouter'], efforts ? {} : { efforts: [] })]
    const { result, sent } = ask({ library, wire: { thinking }, answers: [FITS] }, { effort })
    assert.equal((await result).note, note)
    const { reasoning, reasoning_effort } = sent[0] ?? {}
    const set = { ...(reasoning && { reasoning }), ...(reasoning_effort && { reasoning_effort }) }
    assert.deepEqual(set, body)
  })
}
