import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { Clock } from '#packages/store/light.ts'
import { ask, post, replay, START } from './scratch-recording.ts'

test('answers come in the order of the recording, whoever asked first', async (t) => {
  const program = { cmd: 'job', args: ['1'] }
  const { player } = replay(t, [
    post('model', { body: 'a', status: 200 }, 0, 30_000),
    { seam: 'exec', request: program, answer: { code: 0, out: 'b' }, at: 5, took: 9_000 },
    post('then', { body: 'c' }, 9_150, 1_000),
    post(
      'stream',
      {
        head: 20,
        chunks: [
          [20, 'd'],
          [9_100, 'e'],
          [20_000, 'f'],
        ],
      },
      10,
      25_000,
    ),
  ])
  const log: string[] = []
  const note = (what: string) => log.push(`${what} ${Math.floor((Clock.now() - START) / 1000)}`)

  async function job() {
    note((await player.programs.exec('/bin/job', ['1'])).out)
    // The engine has work of its own before it goes on.
    await wait(80)
    note(await (await ask(player, 'then')).text())
  }
  async function stream() {
    const { body } = await ask(player, 'stream')
    for await (const piece of body ?? []) note(Buffer.from(piece).toString())
    note('end')
  }
  await Promise.all([
    ask(player, 'model').then(async (response) => note(await response.text())),
    job(),
    stream(),
  ])
  assert.deepEqual(log, ['d 0', 'b 9', 'e 9', 'c 10', 'f 20', 'end 25', 'a 30'])
  assert.deepEqual(player.stop(), { misses: [], unplayed: [], again: 0 })
})

test('what doesn’t come is waited for once, half a second', async (t) => {
  const { player } = replay(t, [
    post('never', { body: '' }, 10, 50),
    post('first', { body: '' }, 0, 100),
    post('never either', { body: '' }, 120, 1),
    post('second', { body: '' }, 101, 100),
    post('long before', { body: '' }, 9_000, 1),
    post('third', { body: '' }, 90_000, 100),
  ])
  const waits: boolean[] = []
  for (const body of ['first', 'second', 'third']) {
    const start = performance.now()
    await ask(player, body)
    waits.push(performance.now() - start > 450)
  }
  assert.deepEqual(waits, [true, true, false])
  // The person’s pause isn’t played.
  assert.ok(Clock.now() - START < 10_000)
})

test('a read that is asked long before its time waits for nothing', async (t) => {
  const get = { method: 'GET', host: 'api.example.com', path: '/' }
  const { player } = replay(t, [
    post('a', { body: '' }, 59_000, 10),
    { seam: 'fetch', request: get, answer: { body: '' }, at: 60_000, took: 10 },
  ])
  const start = performance.now()
  await player.fetch('https://api.example.com/')
  assert.ok(performance.now() - start < 450 && Clock.now() - START < 10_000)
})

test('an agent is woken before the answer that came after its job', async (t) => {
  const { player } = replay(t, [
    post('job', { body: '' }, 0, 50),
    post('model', { body: '' }, 0, 90),
  ])
  let isDone = false
  const model = ask(player, 'model')
  await ask(player, 'job')
  void wait(5).then(() => {
    isDone = true
  })
  await model
  assert.ok(isDone)
})

for (const [factor, ms] of [
  [0, 0],
  [2, 4_000],
] as const) {
  test(`waits multiplied by ${factor}`, async (t) => {
    const { player } = replay(t, [post('a', { body: '' }, 0, 2_000)], { factor })
    await ask(player, 'a')
    const passedMs = Clock.now() - START
    assert.ok(passedMs >= ms && passedMs < ms + 1_000, `${passedMs}`)
  })
}

test('waits can pass in real time, side by side', async (t) => {
  const calls = [post('a', { body: '' }, 0, 500), post('b', { body: '' }, 5, 450)]
  const { player } = replay(t, calls, { play: 'wait' })
  const log: string[] = []
  const start = performance.now()
  await Promise.all(['a', 'b'].map((body) => ask(player, body).then(() => log.push(body))))
  const tookMs = performance.now() - start
  assert.deepEqual(log, ['b', 'a'])
  assert.ok(tookMs >= 490 && tookMs < 900, `${tookMs}`)
})
