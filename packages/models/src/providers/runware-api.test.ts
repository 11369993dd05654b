import assert from 'node:assert/strict'
import { after, test } from 'node:test'
import { Ids } from '#packages/store'
import { logRunwareTo, type RunwareTask, runwareAccount, runwareRequest } from './runware-api.ts'

const logged: [string, Record<string, unknown>][] = []
logRunwareTo((event, data) => void logged.push([event, data]))
after(() => logRunwareTo(undefined))

/** A service that answers so, and what it was sent. */
function service(answer: (tasks: RunwareTask[]) => Response) {
  const sent: RunwareTask[][] = []
  const fetch = async (_url: unknown, init?: RequestInit) => {
    assert.equal(new Headers(init?.headers).get('authorization'), 'Bearer the-key')
    const tasks = JSON.parse(String(init?.body)) as RunwareTask[]
    sent.push(tasks)
    return answer(tasks)
  }
  return { fetch, sent }
}

const draw: RunwareTask = { taskType: 'imageInference' }

test('every task gets its own answer, an empty one when the service passed it over', async () => {
  const { fetch, sent } = service(([, second]) =>
    Response.json({ data: [{ taskUUID: second?.taskUUID, status: 'success' }] }),
  )
  const source = { bytes: (count: number) => new Uint8Array(count) }
  Ids.use(source)
  try {
    const answers = await runwareRequest('the-key', [draw, { ...draw, taskUUID: 'mine' }], {
      fetch,
    })
    assert.deepEqual(answers, [{}, { taskUUID: 'mine', status: 'success' }])
    await runwareRequest('the-key', [draw], { fetch })
  } finally {
    Ids.use(null)
  }
  const [first, again] = sent.map(([task]) => task?.taskUUID)
  assert.match(first ?? '', /^[0-9a-f-]{36}$/)
  assert.notEqual(first, again, 'a replay must not send an id that the service has seen')
})

const answered = (body: unknown, status = 200, headers = {}) =>
  Response.json(body, { status, headers })
const passedOn = {
  message: 'The provider failed with HTTP 400. Additional information below.',
  responseContent: ' No faces, please. ',
}

for (const [why, answer, failure] of [
  [
    'a refused key with status 200',
    () => answered({ errors: [{ code: 'invalidApiKey', message: 'Bad key.' }] }),
    { message: "Runware didn't accept this key: Bad key.", status: 400, code: 'invalidApiKey' },
  ],
  [
    'the words of the model’s maker',
    () => answered({ errors: [{ ...passedOn, parameter: 'positivePrompt' }] }, 400),
    {
      message: 'Runware returned 400: The provider failed: No faces, please. (positivePrompt)',
      said: 'The provider failed: No faces, please.',
      parameter: 'positivePrompt',
    },
  ],
  [
    'a time to wait',
    () => answered({}, 429, { 'retry-after': '7' }),
    { message: 'Runware returned 429', status: 429, said: undefined, retryAfter: 7 },
  ],
  [
    'no time to wait',
    () => new Response('<html>', { status: 503, headers: { 'retry-after': 'soon' } }),
    { message: 'Runware returned 503', retryAfter: undefined },
  ],
  [
    'a time-out',
    () => {
      throw new DOMException('', 'TimeoutError')
    },
    { message: "Runware didn't answer in time", status: 502 },
  ],
  [
    'an answer that breaks off, which must not pass for an empty one',
    () => new Response(new ReadableStream({ start: (stream) => stream.error(new Error('cut')) })),
    { message: "Couldn't reach Runware", status: 502 },
  ],
] as [string, () => Response, object][]) {
  test(`a failure tells ${why}`, async () => {
    const { fetch } = service(answer)
    const error = await runwareRequest('the-key', [draw], { fetch }).catch((error) => error)
    for (const [field, value] of Object.entries(failure)) {
      assert.equal(error[field], value, field)
    }
  })
}

test('paid work is logged, polls and looks at the balance aren’t', async () => {
  logged.length = 0
  const { fetch } = service((tasks) =>
    answered({ data: tasks.map((task) => ({ ...task, status: 'processing' })) }),
  )
  await runwareRequest('the-key', [{ taskType: 'getResponse', taskUUID: 'a' }], { fetch })
  await runwareAccount('the-key', { fetch })
  assert.deepEqual(logged, [])
  await runwareRequest('the-key', [{ ...draw, taskUUID: 'b' }], { fetch })
  const failing = service(() => answered({ errors: [{ code: 'x' }] }, 500))
  const poll = { taskType: 'getResponse', taskUUID: 'c' }
  await assert.rejects(runwareRequest('the-key', [poll], { fetch: failing.fetch }))
  assert.deepEqual(logged, [
    ['request', { to: 'runware', tasks: [{ ...draw, taskUUID: 'b' }] }],
    ['response.error', { to: 'runware', status: 500, errors: [{ code: 'x' }], tasks: [poll] }],
  ])
})

test('a log that can’t be written costs no answer', async (t) => {
  logRunwareTo(() => {
    throw new Error('no engine in hand')
  })
  t.after(() => logRunwareTo(undefined))
  const { fetch } = service(([task]) => answered({ data: [{ ...task, status: 'success' }] }))
  const [answer] = await runwareRequest('the-key', [draw], { fetch })
  assert.equal(answer?.status, 'success')
})
