import assert from 'node:assert/strict'
import { test } from 'node:test'
import { dayStart } from './days.ts'
import type { FailureReport } from './failures.ts'
import { shapeOf } from './shape-of.ts'
import { NOON, testLogs } from './test-logs.ts'

for (const [error, shape] of [
  [
    'Error: No model called “x” in your library (tried 3 times)',
    'No model called “…” in your library (tried N times)',
  ],
  [
    '  \r\nerror: Cannot read /home/me/a.csv: run-8f3a2b91c0 failed after 2.5 s\nat x',
    'Cannot read …: … failed after N s',
  ],
  ['The file ~/Downloads/report.pdf is 1,024.5 KB', 'The file … is N KB'],
  ['Key 0123abcd9876 was refused', 'Key … was refused'],
  ['It said ‘no’ and “maybe”', 'It said “…” and “…”'],
  ['Opening notes/today.md failed', 'Opening notes/today.md failed'],
  ["notes/2024/today.md isn’t in \"a\" or 'b c', can't go", "notes… isn’t in “…” or “…”, can't go"],
  ['See https://a.example/b?c=1  for  more', 'See … for more'],
  [' \n ', ''],
] as const) {
  test(`the shape of ${JSON.stringify(error)}`, () => assert.equal(shapeOf(error), shape))
}

test('a long error holds nobody up', () => {
  const from = performance.now()
  for (const piece of ['“', "'a", '/a', '../', 'a-', '0,', 'http://', ' ']) {
    shapeOf(`x${piece.repeat(1_000_000)}`)
  }
  assert.ok(performance.now() - from < 5000)
})

test('failed calls by function and by shape', async (t) => {
  const { ask, call, clock, e } = await testLogs(t)
  const none = await call('logs.read_failures')
  assert.equal(none.summary, 'No call has failed.')
  const fail = (fn: string, error: string, more = {}) => {
    clock.now++
    e.runs.callFailed({ run: 'turn', fn, error, ...more })
  }
  fail('web.read', 'Old', { at: dayStart(NOON, 89) - 1 })
  fail('web.read', 'No page “a”', { model: 'Opus', got: true })
  fail('web.read', 'Offline')
  fail('web.read', 'No page “b”', { model: 'Haiku', effort: 'low', input: '{}', got: false })
  fail('lab.task', 'Offline', { model: 'Opus' })

  const { body } = await ask<FailureReport>('GET /logs/failures')
  const { byFunction, byShape, total, got } = body
  assert.deepEqual({ total, got }, { total: 4, got: 1 })
  assert.deepEqual(byShape, [
    { shape: 'No page “…”', count: 2, fns: ['web.read'] },
    { shape: 'Offline', count: 2, fns: ['lab.task', 'web.read'] },
  ])
  assert.deepEqual(
    byFunction.map(({ fn }) => fn),
    ['web.read', 'lab.task'],
  )
  const [pages, offline] = byFunction[0]?.shapes ?? []
  assert.equal(offline?.count, 1)
  assert.deepEqual(pages, {
    shape: 'No page “…”',
    count: 2,
    got: 1,
    last: NOON + 4,
    models: ['Haiku', 'Opus'].map((name) => ({ name, count: 1 })),
    examples: [
      {
        at: NOON + 4,
        model: 'Haiku',
        effort: 'low',
        input: '{}',
        error: 'No page “b”',
        run: 'turn',
        got: false,
      },
      { at: NOON + 2, model: 'Opus', error: 'No page “a”', run: 'turn', got: true },
    ],
  })
  const { summary, data } = await call('logs.read_failures', { fn: 'web.read', examples: 0 })
  assert.equal(summary, '3 calls failed, 1 of them got round; the most: web.read (3).')
  assert.deepEqual((data as FailureReport).byFunction[0]?.shapes[0]?.examples, [])
})
