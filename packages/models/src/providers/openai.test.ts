/*
 * Runs the OpenAI provider against scripted HTTP answers and checks both ends: the requests kept
 * in `asked`, and the answer, offers or error that comes back. Most tests get a wire from
 * `wireTo`, send a body built by `bodyOf` and compare the result whole, so an extra field fails
 * them too. Answers that come in one piece are made by `done`, streamed ones mostly from the
 * events in `opening`. The scripted answers are listed in the order of the requests they meet,
 * which matters where a call is sent again.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { connectionTo } from './fixtures/context.ts'
import { bodyOf, listedModel, type StreamEvent, serviceWith, streamed } from './fixtures/service.ts'
import { openai } from './openai.ts'
import type { WireDelta } from './types.ts'

const conn = connectionTo('openai')
/**
 * Listing `reasoning` among the params is what makes the provider treat m1 as a thinking model.
 * Its requests then carry the cap of 900 and ignore the chat’s own `max_tokens`.
 */
const thinker = listedModel({ id: 'openai/m1', params: ['reasoning'], most: 900 })
/**
 * `more` is spread last, so a test can add usage or replace the `completed` status.
 */
const done = (output: object[] = [], more: object = {}) =>
  Response.json({ id: 'r1', status: 'completed', output, ...more })
const message = (text: string, more: object = {}) => ({
  type: 'message',
  content: [{ type: 'output_text', text, annotations: [] }],
  ...more,
})

/**
 * With an empty `models` the wire is for a model that the listing doesn’t know. `words` is
 * optional on a provider, hence the assertion before the wire is handed out.
 */
async function wireTo(answers: Parameters<typeof serviceWith>[0], models = [thinker]) {
  const service = serviceWith(answers, models)
  const wire = await openai.words?.(conn, service.ctx, 'm1')
  assert.ok(wire)
  return { ...service, wire }
}

test('only models that write words are offered, once each', async () => {
  const textModels = ['gpt-9', 'gpt-4o-mini', 'o3', 'new-one']
  // Each of these falls to a different rule. The ids down to the `ft:` one match `NOT_OFFERED`;
  // the embedding and image ids don’t, so `NOT_WORDS` has to catch them, capitals included.
  // `draws` passes both patterns and is dropped because its listing entry makes images.
  const otherModels = [
    'gpt-9-2026-08-01',
    'gpt-4-0613',
    'gpt-4-0125-preview',
    'chatgpt-4o-latest',
    'gpt-4o-search-preview',
    'gpt-3.5-turbo-instruct',
    'davinci-002',
    'ft:gpt-4o:acme',
    'text-embedding-3',
    'GPT-Image-1',
    'draws',
  ]
  const data = [...textModels, ...otherModels].map((id) => ({ id }))
  const models = [
    listedModel({ id: 'openai/gpt-9', name: 'OpenAI: GPT Nine' }),
    listedModel({ id: 'openai/draws', outputs: ['image'] }),
  ]
  const { ctx } = serviceWith([() => Response.json({ data })], models)
  const offers = (await openai.offers?.(conn, ctx)) ?? []
  assert.deepEqual(
    offers.map(({ id }) => id),
    textModels,
  )
  // Price and name come from the listing entry, while the offer keeps the id that the service
  // itself uses.
  assert.equal(offers[0]?.tokens?.in, 0.001)
  assert.notEqual(offers[0]?.name, 'gpt-9')
  // The check can’t tell that one draws: it reads the ids alone.
  assert.equal((await openai.check(conn, ctx)).listed, textModels.length + 1)
})

test('a conversation goes out as items, reasoning in its first place', async () => {
  const { wire, asked } = await wireTo([() => done()])
  // Arguments are empty by default, so call `b` shows that an empty string goes out as `{}`.
  const call = (id: string, args = '') =>
    ({ id, type: 'function', function: { name: 'look', arguments: args } }) as const
  const thought = { type: 'reasoning', id: 'rs', encrypted_content: 'E' }
  const carried = (model: string, items: Record<string, unknown>[]) =>
    [{ wire: 'openai', model, items }] as const
  const schema = { type: 'object' }
  // The second assistant message has reasoning and nothing after it, so it must vanish from the
  // input. In the first, m2’s reasoning is passed over and m1’s items set the order: thought,
  // text, call `a`. The carried call `gone` matches no call of the message and is skipped; call
  // `b`, which no carried item names, is put at the end.
  await wire.send(
    bodyOf(
      [
        { role: 'system', content: 'Be kind.' },
        { role: 'system', content: '' },
        { role: 'system', content: 'Be brief.' },
        {
          role: 'user',
          content: [
            { type: 'text', text: 'See' },
            { type: 'image_url', image_url: { url: 'data:image/png;base64,AAAA' } },
          ],
        },
        {
          role: 'assistant',
          content: 'Looking.',
          tool_calls: [call('a', '{"x":1}'), call('b')],
          carry: [
            ...carried('m2', [thought]),
            ...carried('m1', [
              thought,
              { type: 'message', phase: 'commentary' },
              { type: 'function_call', call_id: 'a' },
              { type: 'function_call', call_id: 'gone' },
            ]),
          ],
        },
        { role: 'tool', tool_call_id: 'a', content: 'Seen.' },
        { role: 'assistant', content: null, carry: [...carried('m1', [thought])] },
      ],
      {
        max_tokens: 5,
        reasoning_effort: 'low',
        tools: [{ type: 'function', function: { name: 'look', parameters: schema } }],
        tool_choice: 'auto',
        response_format: {
          type: 'json_schema',
          json_schema: { name: 'answer', strict: true, schema },
        },
      },
    ),
  )

  assert.equal(asked[0]?.path, '/v1/responses')
  assert.equal(asked[0].headers.get('authorization'), 'Bearer the-key')
  // The cap is the listing’s 900, not the 5 that the chat asked for. The empty system message
  // leaves no extra blank lines in `instructions`, and `stream` is absent because it wasn’t asked
  // for.
  assert.deepEqual(asked[0].body, {
    model: 'm1',
    instructions: 'Be kind.\n\nBe brief.',
    input: [
      {
        role: 'user',
        content: [
          { type: 'input_text', text: 'See' },
          { type: 'input_image', image_url: 'data:image/png;base64,AAAA', detail: 'auto' },
        ],
      },
      thought,
      { role: 'assistant', content: 'Looking.', phase: 'commentary' },
      { type: 'function_call', call_id: 'a', name: 'look', arguments: '{"x":1}' },
      { type: 'function_call', call_id: 'b', name: 'look', arguments: '{}' },
      { type: 'function_call_output', call_id: 'a', output: 'Seen.' },
    ],
    max_output_tokens: 900,
    tools: [{ type: 'function', name: 'look', parameters: schema, strict: false }],
    tool_choice: 'auto',
    reasoning: { effort: 'low' },
    include: ['reasoning.encrypted_content'],
    text: { format: { type: 'json_schema', name: 'answer', strict: true, schema } },
    store: false,
  })
})

// A thinking model without a known maximum sends no cap at all, since the chat’s 5 could be used
// up by reasoning. A model missing from the listing counts as one that doesn’t think and gets the
// 5.
for (const [why, models, cap] of [
  ['a model that thinks, of unknown reach', [{ ...thinker, most: undefined }], undefined],
  ['any other model', [], 5],
] as const) {
  test(`the most tokens of ${why}`, async () => {
    const { wire, asked } = await wireTo([() => done()], [...models])
    await wire.send(bodyOf([], { max_tokens: 5 }))
    assert.equal(asked[0]?.body.max_output_tokens, cap)
  })
}

test('words that the service had in its cache cost what it takes for those', async () => {
  // The input count includes the cached tokens: of 100,000 only 1,000 are fresh. Fresh input costs
  // 0.00025 and output 0.0002 in both cases. Without a listed cache rate the 99,000 cost a tenth
  // of the prompt price, 0.002475, which makes 0.002925; at 0.125e-6 they cost 0.012375, which
  // makes 0.012825.
  const usage = {
    input_tokens: 100_000,
    output_tokens: 100,
    input_tokens_details: { cached_tokens: 99_000 },
  }
  const pricing = { prompt: 0.25e-6, completion: 2e-6 }
  for (const [more, cost] of [
    [{}, 0.002_925],
    [{ input_cache_read: 0.125e-6 }, 0.012_825],
  ] as const) {
    const model = { ...thinker, pricing: { ...pricing, ...more } }
    const { wire } = await wireTo([() => done([message('Hi')], { usage })], [model])
    const answer = await wire.send(bodyOf([]))
    // Rounding both sides keeps floating-point noise from failing the comparison.
    assert.equal(answer.cost?.toFixed(6), cost.toFixed(6))
  }
})

test('a refused thinking setting is left out of this call only, and costs no retry', async () => {
  const refuse = () =>
    Response.json({ error: { param: 'reasoning.effort', message: 'No.' } }, { status: 400 })
  const busy = () => new Response('', { status: 503 })
  // The refusal is answered at once by a request without the level. That one meets the 503, and
  // the retry after it starts without the level too, so the note survives until the third request
  // succeeds.
  const { wire, asked, waits } = await wireTo([refuse, busy, () => done([message('Hi')])])
  const body = bodyOf([], { reasoning_effort: 'high' })

  const answer = await wire.send(body)
  assert.equal(answer.text, 'Hi')
  assert.equal(
    answer.note,
    'OpenAI didn’t take the thinking setting “high” for m1; it answered as usual.',
  )
  // One wait, for the 503; the refusal adds none.
  assert.deepEqual(waits, [1500])
  // The level is given up per call. The same body asks for `high` again, and as it is taken this
  // time there is no note.
  assert.equal((await wire.send(body)).note, undefined)
  assert.deepEqual(
    asked.map(({ body }) => body.reasoning?.effort),
    ['high', undefined, undefined, 'high'],
  )
})

test('a whole answer is read, with what goes back and what nobody reads', async () => {
  // Only reasoning with `encrypted_content` can go back to the service. The plain item further
  // down lacks it and is reported as unread.
  const thought = { type: 'reasoning', encrypted_content: 'E', summary: [] }
  const output = [
    thought,
    message('Hi', { phase: 'final_answer' }),
    { type: 'message', content: [{ type: 'refusal', refusal: ' No.' }] },
    { type: 'reasoning', summary: ['plain'] },
    { type: 'function_call', call_id: 'c', name: 'look', arguments: '' },
    { type: 'web_search_call' },
  ]
  // At 0.001 per input token the six fresh ones cost 0.006 and the four cached ones, at a tenth,
  // 0.0004; the five output tokens add 0.01, hence 0.0164. The unknown `warmed` count has to show
  // up as unread under its dotted path, while the zero `reasoning_tokens` doesn’t.
  const usage = {
    input_tokens: 10,
    output_tokens: 5,
    input_tokens_details: { cached_tokens: 4, warmed: 1 },
    output_tokens_details: { reasoning_tokens: 0 },
  }
  const { wire } = await wireTo([() => done(output, { usage })])
  // Carried messages and calls are mere place markers with a phase or a call id. Their text and
  // arguments are left out because `assistantItems` takes those from the chat message when it
  // rebuilds the order.
  assert.deepEqual(await wire.send(bodyOf([])), {
    id: 'r1',
    text: 'Hi No.',
    calls: [{ id: 'c', name: 'look', arguments: '{}' }],
    usage: { in: 10, out: 5, cached: 4 },
    cost: 0.0164,
    finish: 'tool_calls',
    carry: [
      {
        wire: 'openai',
        model: 'm1',
        items: [
          thought,
          { type: 'message', phase: 'final_answer' },
          { type: 'message' },
          { type: 'function_call', call_id: 'c' },
        ],
      },
    ],
    unread: [
      { where: 'thinking', raw: { type: 'reasoning', summary: ['plain'] } },
      { where: 'block', raw: { type: 'web_search_call' } },
      { where: 'usage', raw: { 'input_tokens_details.warmed': 1 } },
    ],
  })
})

// For an incomplete answer the reason decides the finish. A status without a mapping of its own,
// such as `cancelled`, comes through under its own name.
for (const [status, reason, finish] of [
  ['completed', undefined, 'stop'],
  ['incomplete', 'max_output_tokens', 'length'],
  ['incomplete', 'content_filter', 'content_filter'],
  ['cancelled', undefined, 'cancelled'],
] as const) {
  test(`an answer that is ${status} (${reason}) finishes ${finish}`, async () => {
    const { wire } = await wireTo([() => done([], { status, incomplete_details: { reason } })])
    assert.equal((await wire.send(bodyOf([]))).finish, finish)
  })
}

/**
 * The stream breaks off in the middle of the call’s arguments, so each test can choose how it goes
 * on from there.
 */
const opening = [
  { type: 'response.created', response: { id: 'r1' } },
  { type: 'response.output_text.delta', delta: 'Part' },
  {
    type: 'response.output_item.added',
    output_index: 1,
    item: { type: 'function_call', call_id: 'c', name: 'look' },
  },
  { type: 'response.function_call_arguments.delta', output_index: 1, delta: '{"a"' },
]

test('a stream is handed on piece by piece; its last event is the answer', async () => {
  const response = { id: 'r1', status: 'completed', output: [message('Part two')] }
  // The final response differs from the pieces on purpose: its text is longer and it holds no
  // call. The answer must follow it, so the finish is `stop` although a call was streamed.
  const { wire } = await wireTo([streamed([...opening, { type: 'response.completed', response }])])
  const pieces: WireDelta[] = []
  const answer = await wire.send(bodyOf([], { stream: true }), {
    onDelta: (piece) => pieces.push(piece),
  })
  assert.deepEqual(
    { text: answer.text, finish: answer.finish },
    { text: 'Part two', finish: 'stop' },
  )
  // The call sits at `output_index` 1 but is handed on as index 0, because calls are counted apart
  // from other output.
  assert.deepEqual(pieces, [
    { text: 'Part' },
    { call: { index: 0, id: 'c', name: 'look' } },
    { call: { index: 0, arguments: '{"a"' } },
  ])
})

test('a stopped stream is what came until then', async () => {
  const { wire } = await wireTo([streamed(opening, { hangs: true })])
  const stop = new AbortController()
  const answer = await wire.send(bodyOf([], { stream: true }), {
    signal: stop.signal,
    // Stops at the first piece of arguments, the last event of `opening`, so the text and the
    // start of the call have both arrived by then.
    onDelta: (piece) => 'call' in piece && piece.call.arguments && stop.abort(),
  })
  // The arguments stay as the broken JSON that came. No usage was told before the stop, so the
  // cost is null and not zero.
  assert.deepEqual(answer, {
    id: 'r1',
    text: 'Part',
    calls: [{ id: 'c', name: 'look', arguments: '{"a"' }],
    usage: { in: 0, out: 0 },
    cost: null,
    finish: 'stopped',
  })
})

// `detail` is a code followed by a message. An error without a code of its own, as in the last
// row, still gets `failed` in front.
for (const [why, last, detail] of [
  ['is cut short', [], 'ended The stream ended before the response finished.'],
  ['holds an error', [{ type: 'error', code: 'busy', message: 'Later' }], 'busy Later'],
  [
    'fails',
    [{ type: 'response.failed', response: { status: 'failed', error: { message: 'Broke' } } }],
    'failed Broke',
  ],
] as [string, StreamEvent[], string][]) {
  test(`a stream that ${why} is an error`, async () => {
    const { wire } = await wireTo([streamed([...opening, ...last])])
    const line = 'The model stopped with an error.'
    // The text and call that had already arrived don’t turn into an answer here; that happens when
    // the caller stops the stream.
    await assert.rejects(wire.send(bodyOf([], { stream: true })), { line, detail })
  })
}
