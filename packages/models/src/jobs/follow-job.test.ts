import assert from 'node:assert/strict'
import { afterEach, test } from 'node:test'
import { Clock } from '#packages/store'
import { RunwareError } from '../providers/runware-api.ts'
import { followJob, type JobAnswer, type JobEnd, type JobToFollow } from './follow-job.ts'

const MINUTE_MS = 60_000

type Answer = JobAnswer<string> | Error
type Step = Answer | [Answer, times: number]

let now = 0
afterEach(() => Clock.use(null))

/** Plays what the service answers in turn, a poll of a minute each; the last answer stays. */
async function follow(steps: Step[], more: Partial<JobToFollow<string>> = {}) {
  now = 1_800_000_000_000
  Clock.use({ now: () => now })
  const answers = steps.flatMap((step) =>
    Array.isArray(step) ? Array.from({ length: step[1] }, () => step[0]) : [step],
  )
  let polls = 0
  const end = await followJob<string>({
    async ask() {
      now += MINUTE_MS
      const answer = answers[Math.min(polls++, answers.length - 1)] as Answer
      if (answer instanceof Error) throw answer
      return answer
    },
    signal: new AbortController().signal,
    everyMs: () => 0,
    ...more,
  })
  return { end, polls }
}

const going: Answer = { state: 'going' }
const unknown: Answer = { state: 'unknown' }
const done: Answer = { state: 'done', result: 'a video' }
const failed: Answer = { state: 'failed', error: new Error('No faces, please.') }
const status = (status: number, more: object = {}) =>
  Object.assign(new Error(`HTTP ${status}`), { status, ...more })
const offline = new RunwareError(
  "Couldn't reach Runware",
  { status: 502 },
  {
    cause: new TypeError('fetch failed'),
  },
)
const silent = new DOMException('', 'TimeoutError')
const noKey = Object.assign(new Error('Not connected'), { code: 'no_key', status: 503 })
const noTask = new RunwareError('x', { status: 400, said: 'Task not found.' })
const noPhoto = new RunwareError('x', {
  status: 400,
  code: 'providerError',
  said: 'Luma: image not found.',
})

for (const [why, steps, state, polls, more] of [
  ['one 429 among the polls changes nothing', [going, status(429), going, done], 'done', 4],
  [
    'eleven misses are forgotten once it answers',
    [[status(503), 11], going, [status(404), 11], done],
    'done',
    24,
  ],
  ['twelve in a row end it, and it may have been charged', [status(503)], 'lost', 12],
  ['offline for hours and back', [going, [offline, 300], [silent, 5], done], 'done', 307],
  ['a day without a connection', [going, offline], 'lost', 1441],
  ['an answer that nobody can read is a miss', [new SyntaxError('<html>'), done], 'done', 2],
  ['so is one with a good status', [going, status(200), done], 'done', 3],
  ['a keychain that is locked for hours', [[noKey, 300], done], 'done', 301],
  ['a failed job', [going, failed], 'failed', 2],
  ['a maker that missed a photo', [going, noPhoto], 'failed', 2],
  ['a refusal is the end of the job', [going, status(400)], 'failed', 2],
  [
    'the service’s own status counts, not the one it is reported with',
    [status(502, { failure: { status: 422 } })],
    'failed',
    1,
  ],
  ['a refused key tells nothing of the job', [going, status(401)], 'lost', 2],
  ['nor does an account that the job emptied', [going, status(402)], 'lost', 2],
  ['a job that was forgotten may have been charged', [going, noTask], 'lost', 2],
  ['still going after half an hour', [going], 'late', 31],
  ['for as long as it was told', [going], 'late', 21, { longestMs: 20 * MINUTE_MS }],
  ['a job that was taken, and then isn’t told of', [going, [unknown, 20], done], 'done', 22],
  ['a lost answer whose job runs', [[unknown, 11], going, [unknown, 12], done], 'done', 25],
  ['a lost answer without a job', [noTask], 'never', 1],
  ['a lost answer without a word of a job', [unknown], 'never', 12],
  ['a lost answer, and then a busy service', [[status(500), 3], unknown], 'never', 15],
] as [string, Step[], JobEnd<string>['state'], number, Partial<JobToFollow<string>>?][]) {
  test(`following a job: ${why}`, async () => {
    const followed = await follow(steps, { unsure: why.startsWith('a lost answer'), ...more })
    assert.deepEqual({ state: followed.end.state, polls: followed.polls }, { state, polls })
  })
}

test('a weekend with the lid closed isn’t a day of trying', async () => {
  let asleep = true
  const { end } = await follow([done], {
    async ask() {
      if (!asleep) return { state: 'done', result: 'a video' }
      asleep = false
      now += 60 * 60 * MINUTE_MS
      throw offline
    },
  })
  assert.equal(end.state, 'done')

  // A job that the service is slow with, and a clock that was put right meanwhile.
  const answers = [going, going, done]
  const slow = await follow([done], {
    async ask() {
      now += 60 * MINUTE_MS
      return answers.shift() as JobAnswer<string>
    },
  })
  assert.equal(slow.end.state, 'done')
})

test('Stop ends a wait, and a request under way', async () => {
  const reason = new Error('Stopped')
  for (const waiting of [true, false]) {
    const controller = new AbortController()
    const { signal } = controller
    const followed = follow([going], {
      signal,
      atOnce: !waiting,
      everyMs: () => 60_000,
      ask: (own) =>
        new Promise((_, reject) => own.addEventListener('abort', () => reject(own.reason))),
    })
    setTimeout(() => controller.abort(reason), 5)
    await assert.rejects(followed, reason)
  }
})

test('it waits as long as the service asks, however that is put', async () => {
  for (const busy of [
    status(429, { retryAfter: 0.06 }),
    status(502, { failure: { status: 429, retryAfter: 0.06 } }),
  ]) {
    const began = performance.now()
    await follow([busy, done])
    assert.ok(performance.now() - began >= 55)
  }
})

test('progress is what the service tells, else a guess that never ends', async () => {
  const parts: number[] = []
  const progress = (part: number) => void parts.push(Math.round(part * 100) / 100)
  const half: Answer = { state: 'going', progress: 0.5 }
  await follow([half, { ...half, progress: 1 }, going, [going, 20], done], { progress })
  assert.deepEqual([...parts.slice(0, 3), parts.at(-1)], [0.5, 0.97, 0.82, 0.95])
})
