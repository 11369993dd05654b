import assert from 'node:assert/strict'
import { test } from 'node:test'
import { chatPost } from './chat-post.ts'
import { contextWith } from './fixtures/context.ts'
import { bodyOf, serviceWith } from './fixtures/service.ts'
import { providerWords } from './provider-words.ts'

const fine = () => Response.json({ choices: [{ message: { content: 'Hi.' } }] })
const failed = (status: number, message = 'No.') =>
  Response.json({ error: { message } }, { status })

/** A chat call to a service that gives these answers, an error standing for a lost connection. */
function ask(
  answers: (Response | Error)[],
  { free = false, signal = undefined as AbortSignal | undefined } = {},
) {
  const { ctx, waits } = contextWith({
    fetch: async () => {
      const next = answers.shift()
      if (next instanceof Response) return next
      throw next
    },
  })
  const headers = { authorization: 'Bearer sk-secret' }
  const send = chatPost(ctx, { url: 'http://box/chat/completions', headers, name: 'Box', free })
  return { waits, answer: send({ model: 'm', messages: [] }, { signal }) }
}

for (const [why, answers, waited] of [
  ['a lost connection', [new TypeError('fetch failed'), fine()], [1000]],
  ['a busy service', [failed(429), fine()], [1500]],
  ['a broken service', [failed(503), fine()], [1500]],
] as const) {
  test(`a second try after ${why}`, async () => {
    const { answer, waits } = ask([...answers])
    assert.equal((await answer).text, 'Hi.')
    assert.deepEqual(waits, waited)
  })
}

const kind = (status: number, type: string, message: string) =>
  Response.json({ error: { type, message } }, { status })
const endless = (text: string) =>
  new Response(
    new ReadableStream({ pull: (stream) => stream.enqueue(new TextEncoder().encode(text)) }),
    { status: 400 },
  )
const lost = new TypeError('fetch failed', { cause: new Error('connect ECONNREFUSED') })
const long = 'x'.repeat(300)

for (const [answers, status, line, free] of [
  [[failed(401)], 403, 'Box didn’t accept the key.'],
  [[failed(402, 'model not found')], 402, 'There is no money left on your Box account.'],
  [[failed(404)], 404, 'Box doesn’t have that model.'],
  [[failed(400, 'The model m does not exist')], 404, 'Box doesn’t have that model.'],
  [[failed(400, long)], 400, `Box refused the request: ${long.slice(0, 199)}…`],
  [[new Response('', { status: 422 })], 400, 'Box refused the request.'],
  [
    [kind(429, 'insufficient_quota', 'Check your plan.'), kind(429, 'insufficient_quota', 'No.')],
    402,
    'There is no money left on your Box account.',
  ],
  [
    [failed(400, 'Your credit balance is too low to access the API.')],
    402,
    'There is no money left on your Box account.',
  ],
  [
    [failed(403, 'Your input was flagged.')],
    400,
    'Box refused the request: Your input was flagged.',
  ],
  [[failed(400, 'model '.repeat(5000))], 400, `Box refused the request: ${'model '.repeat(33)}m…`],
  [[kind(403, 'model_not_found', 'No access to m.')], 404, 'Box doesn’t have that model.'],
  [[endless('model ')], 400, 'Box refused the request.'],
  [[failed(429), failed(429)], 500, 'Box didn’t answer.'],
  [[lost, lost], 500, 'The Tessary can’t reach Box.'],
  [[lost, lost], 500, 'The Tessary can’t reach Box.', true],
  [[new DOMException('too long', 'TimeoutError')], 500, 'The Tessary can’t reach Box.'],
] as [(Response | Error)[], number, string, boolean?][]) {
  test(`a refused call says ${line.slice(0, 60)}${free ? ' (a program here)' : ''}`, async () => {
    const { answer } = ask([...answers], { free })
    await assert.rejects(answer, {
      line,
      status,
      ...(free && { fix: 'Check it is running, then ask again.' }),
    })
  })
}

test('a refusal that doesn’t end is told by what came soon', async (t) => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const { promise: reading, resolve } = Promise.withResolvers<void>()
  const body = new ReadableStream({
    start: (stream) => stream.enqueue(new TextEncoder().encode('{"error":"No."}')),
    pull: () => resolve(),
  })
  const { answer } = ask([new Response(body, { status: 400 })])
  const refused = assert.rejects(answer, { line: 'Box refused the request: No.' })
  await reading
  await new Promise(setImmediate)
  t.mock.timers.tick(5000)
  await refused
})

test('a key that the service repeats is told to nobody', async () => {
  const pieces = ['{"error":{"message":"Wrong: sk-se', 'cret, or sk-se"}}']
  const body = new ReadableStream({
    start(stream) {
      for (const piece of pieces) stream.enqueue(new TextEncoder().encode(piece))
      stream.close()
    },
  })
  await assert.rejects(ask([new Response(body, { status: 400 })]).answer, {
    line: 'Box refused the request: Wrong: ***, or sk-se',
    detail: 'Box 400: {"error":{"message":"Wrong: ***, or sk-se"}}',
  })
  const whole = Response.json({ error: { message: 'Wrong: sk-secret' } })
  await assert.rejects(ask([whole]).answer, { detail: 'Wrong: ***' })
})

test('a call that is stopped never fails', async () => {
  const answer = await ask([new DOMException('stop', 'AbortError')], {
    signal: AbortSignal.abort(),
  }).answer
  assert.deepEqual(answer, {
    text: '',
    calls: [],
    usage: { in: 0, out: 0 },
    cost: null,
    finish: 'stopped',
  })
})

for (const words of [
  'registry.ollama.ai/library/gemma:2b does not support tools',
  '"auto" tool choice requires --enable-auto-tool-choice and --tool-call-parser to be set',
  'tools param requires --jinja flag',
]) {
  test(`asked again without tools after “${words.slice(0, 60)}”`, async () => {
    const { ctx, asked, waits } = serviceWith([() => failed(500, words), fine])
    const send = chatPost(ctx, { url: 'http://box', name: 'Box', free: true })
    const tool = { type: 'function', function: { name: 'look', parameters: {} } } as const
    const { text, note } = await send(bodyOf([], { tools: [tool], tool_choice: 'auto' }))
    assert.deepEqual(
      { text, note, waits, sent: asked.map(({ body }) => Object.keys(body)) },
      {
        text: 'Hi.',
        note: 'Box takes no tools for m1; it answered without them.',
        waits: [],
        sent: [
          ['model', 'messages', 'tools', 'tool_choice'],
          ['model', 'messages'],
        ],
      },
    )
  })
}

test('half an emoji is sent as a letter that services take', async () => {
  let sent = ''
  const fetch = async (_: unknown, init?: RequestInit) => {
    sent = String(init?.body)
    return fine()
  }
  const send = chatPost(contextWith({ fetch }).ctx, { url: 'http://box', name: 'Box', free: true })
  await send({ model: 'm', messages: [{ role: 'user', content: '🦊🦊'.slice(0, 3) }] })
  assert.equal(JSON.parse(sent).messages[0].content, '🦊\ufffd')
})

for (const [body, words] of [
  ['{"error":{"message":" Too many. "}}', 'Too many.'],
  ['Bad request: {"error":"no such thing"}', 'no such thing'],
  ['{"message":"Gone."}', 'Gone.'],
  [
    '{"error":{"message":"outer","metadata":{"raw":"{\\"error\\":{\\"message\\":\\"inner\\"}}"}}}',
    'inner',
  ],
  ['{"error":{"message":"outer","metadata":{"raw":" plain "}}}', 'plain'],
  ['{"error":{"message":"outer","metadata":{"raw":"{broken"}}}', 'outer'],
  ['<html>', undefined],
] as const) {
  test(`a provider’s words in ${body}`, () => assert.equal(providerWords(body), words))
}
