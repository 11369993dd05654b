import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Run } from '#packages/contracts'
import { detail } from './detail.ts'
import { NOON, testLogs } from './test-logs.ts'

test('a run opened: its steps, what it made, what it set off and what went wrong', async (t) => {
  const { ask, call, e, run, within } = await testLogs(t)
  const thing = (kind: string, title: string) => {
    return { id: `${kind} ${title}`, app: 'studio', kind, title, open: '#/studio/item/1' }
  }
  const things = [thing('image', 'Cat'), thing('idea', 'A'), thing('image', 'Cat'), thing('x', 'B')]
  const turn = run({ app: 'chat', chat: 'c-1', started: NOON - 1 })
  const error = { line: 'It broke.', detail: 'Error: 7', fix: 'Mend it.' }
  const id = run({ parent: turn, state: 'failed', estimate: 1, cost: 2, made: things, error })
  const child = run({ parent: id, started: NOON + 1 })
  run({ parent: id, started: NOON + 2 })
  run({ parent: child, started: NOON + 3 })
  e.runs.step(id, 'Looking', { state: 'done', secs: 2, logo: 'x' })
  e.runs.step(id, 'Drawing')

  const { run: row, parent, kids, ...rest } = within(() => detail(id)) ?? {}
  assert.deepEqual([row?.parent, row?.under, parent?.under], [turn, 3, 4])
  assert.deepEqual(
    kids?.map(({ at, depth }) => [at - NOON, depth]),
    [
      [1, 1],
      [3, 2],
      [2, 1],
    ],
  )
  assert.deepEqual(rest, {
    by: { kind: 'chat', run: turn },
    steps: [
      { text: 'Looking', logo: 'x', state: 'done', secs: 2 },
      { text: 'Drawing', state: 'failed' },
    ],
    made: [
      { kind: 'picture', n: 2, name: 'Cat', app: 'studio' },
      { kind: 'file', n: 2, app: 'studio' },
    ],
    failure: { line: 'It broke.', fix: 'Mend it.', technical: 'Error: 7' },
    seen: false,
    where: things[0],
  })
  assert.equal(within(() => detail(turn))?.chat, 'c-1')
  assert.equal((await call('logs.run', { run: id })).summary, 'Drawing: failed. It broke. Mend it.')
  assert.equal((await call('logs.run', { run: child })).summary, 'Drawing: worked.')
  await assert.rejects(call('logs.run', { run: 'x' }), { line: 'That run isn’t in Logs.' })
  assert.deepEqual((await ask('GET /logs/run/x')).body, null)
})

test('a run without others under it tells what it was thought to cost', async (t) => {
  const { run, within } = await testLogs(t)
  const id = run({ estimate: 1, cost: 2 })
  const { estimate, where } = within(() => detail(id)) ?? {}
  assert.deepEqual({ estimate, open: where?.open }, { estimate: 1, open: '#/lab' })
})

test('who started a run', async (t) => {
  const { run, within } = await testLogs(t)
  const turn = run({ app: 'chat' })
  const look = run({ app: 'inbox' })
  const cases: [Partial<Run>, object][] = [
    [{ origin: 'button' }, { kind: 'you' }],
    [{ origin: 'device' }, { kind: 'device', name: 'your phone' }],
    [
      { origin: 'device', device: { id: '1', name: 'Ada’s' } },
      { kind: 'device', name: 'Ada’s' },
    ],
    [{ origin: 'schedule', parent: look }, { kind: 'schedule' }],
    [{ origin: 'chat', app: 'chat' }, { kind: 'you' }],
    [
      { origin: 'wake', parent: turn },
      { kind: 'chat', run: turn },
    ],
    [{ origin: 'chat', parent: 'gone' }, { kind: 'chat' }],
    [{ origin: 'app' }, { kind: 'app', app: 'lab' }],
    [
      { origin: 'app', parent: turn },
      { kind: 'chat', run: turn },
    ],
    [
      { origin: 'app', parent: look },
      { kind: 'app', app: 'inbox', run: look },
    ],
  ]
  for (const [fields, by] of cases) {
    const id = run(fields)
    assert.deepEqual(
      within(() => detail(id)?.by),
      by,
      JSON.stringify(fields),
    )
  }
})
