import assert from 'node:assert/strict'
import { test } from 'node:test'
import { askOnRun } from './ask-on-run.ts'
import { testEngine } from './test-engine.ts'

test('a run waits while the person is asked, and an ask with an id is answered once', async (t) => {
  const deps = testEngine(t, [])
  const { runs, asks } = deps
  const { id } = runs.start({ app: 'notes', function: 'notes.tidy', origin: 'chat', what: 'Tidy' })
  const ask = { id: 'ask-tidy', app: 'notes', title: 'Tidy up?', answers: [] }

  const answer = askOnRun(id, ask, deps)
  assert.equal(runs.get(id)?.state, 'waiting')
  asks.answer(ask.id, 'yes')
  assert.equal((await answer).value, 'yes')
  assert.equal((await askOnRun(id, ask, deps)).value, 'yes')
  assert.equal(runs.get(id)?.state, 'working')

  const both = ['ask-one', 'ask-other'].map((other) => askOnRun(id, { ...ask, id: other }, deps))
  asks.answer('ask-one', 'yes')
  await both[0]
  assert.equal(runs.get(id)?.state, 'waiting')
  asks.answer('ask-other', 'yes')
  await both[1]
  assert.equal(runs.get(id)?.state, 'working')
  assert.deepEqual(
    runs.stepsOf(id).map(({ text }) => text),
    Array(4).fill('Tidy up? yes'),
  )
})
