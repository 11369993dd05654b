import assert from 'node:assert/strict'
import { test } from 'node:test'
import { updater } from './updater.ts'

const FEED = 'https://a.example/b/latest.yml'

/** An updater at 100, whose feed answers so, one after the other. */
function start(version: string, ...answers: (string | number | Error)[]) {
  const states: string[] = []
  const logged: string[] = []
  let now = 100
  const { row, look } = updater({
    feed: FEED,
    version,
    now: () => now++,
    async fetch() {
      const answer = answers.shift()
      if (answer === undefined) assert.fail('it asked once more')
      if (answer instanceof Error) throw answer
      return typeof answer === 'string'
        ? new Response(answer)
        : new Response('', { status: answer })
    },
    log: (line) => void logged.push(line),
    changed: () => void states.push(row().state),
  })
  return { row, look, states, logged }
}

test('a newer version is told, and stays told while the feed can’t be read', async () => {
  const feed = 'version: 1.3.0\nreleaseNotes: Faster\nsigned: true'
  const { look, states, logged } = start('1.3.0-beta.2', feed, 404, '<html>')
  const [first, second] = await Promise.all([look(), look()])
  const out = { state: 'out', version: '1.3.0-beta.2', newest: '1.3.0', notes: 'Faster' }
  assert.deepEqual(first, { ...out, signed: true, at: 100, page: 'https://a.example/' })
  assert.equal(second, first)
  assert.equal(await look(), first)
  assert.equal(await look(), first)
  assert.deepEqual(states, ['looking', 'out', 'looking', 'out', 'looking', 'out'])
  const line = (reason: string) =>
    `settings: couldn’t read the update feed at ${FEED} (${reason}); the app works on as it is`
  assert.deepEqual(logged, [line('it answered 404'), line('what it holds is not a feed')])
})

test('a read that fails keeps what the last one told', async () => {
  const { look } = start('1.3.0', 'version: 1.2.9', new Error('offline'), 'version: 1.3.0')
  const newest = { state: 'newest', version: '1.3.0', signed: false, page: 'https://a.example/' }
  assert.deepEqual(await look(), { ...newest, newest: '1.2.9', at: 100 })
  assert.deepEqual(await look(), { ...newest, state: 'failed', newest: '1.2.9', at: 101 })
  assert.deepEqual(await look(), { ...newest, newest: '1.3.0', at: 102 })
})

test('a feed without an end is given up', async () => {
  const { look, logged } = start('1.3.0', `version: 1.4.0\nreleaseNotes: ${'x'.repeat(1e6)}`)
  assert.equal((await look()).state, 'failed')
  assert.match(logged[0] ?? '', /\(the answer is longer than 1 million bytes\)/)
})

test('what has no version never asks', async () => {
  const { look, states } = start('in development')
  assert.deepEqual({ state: (await look()).state, states }, { state: 'unchecked', states: [] })
})
