import assert from 'node:assert/strict'
import { existsSync } from 'node:fs'
import { test } from 'node:test'
import { changeModel } from '../models/records.ts'
import { pickUp } from './pick-up.ts'
import { makingHome, waitFor } from './test-make.ts'

const CUT_OFF = 'The Tessary closed while it was being made. Make it again.'

/** A home whose engine closes once Runware has the task of a make, and the next engine on it. */
async function restarted(t: Parameters<typeof makingHome>[0], during: 'picture' | 'model') {
  const home = await makingHome(t)
  const { service } = home
  service.next.polls = 1_000_000
  const before = home.start()
  if (during === 'picture') {
    await before.e.models.ledger.ready()
    service.meets('unanswered')
  }
  const { run, task = '', data } = await before.make({ words: 'a red chair' })
  const { model: id } = data as { model: string }
  const sent = during === 'picture' ? 'imageInference' : '3dInference'
  await waitFor(() => service.tasks.find(({ taskType }) => taskType === sent))
  for (const job of service.jobs.values()) job.polls = 0
  return { ...home.start(), service, run, task, id }
}

test('a make that Runware had goes on after a restart, and is charged once', async (t) => {
  const { e, service, run, task, id, model, within, ended } = await restarted(t, 'model')
  assert.deepEqual([e.runs.get(run)?.state, e.runs.get(run)?.cost], ['interrupted', 0.05])
  within(pickUp)
  assert.equal(e.tasks.get(task)?.state, 'working')
  assert.equal((await ended(run)).state, 'worked')
  const { state, cost, versions } = model(id)
  assert.deepEqual([state, cost, versions.length], ['ready', 0.1, 1])
  assert.deepEqual([e.runs.get(run)?.cost, e.tasks.get(task)?.cost], [0.1, 0.1])
  assert.equal(service.jobs.size, 1, 'nothing is asked for anew')
})

for (const [usd, when] of [
  [0.05, 'after its run was charged'],
  [0, 'right before that'],
] as const) {
  test(`a model that had arrived is charged once when the engine ended ${when}`, async (t) => {
    const { e, run, id, model, within, ended } = await restarted(t, 'model')
    within(() => {
      changeModel(id, ({ making }) => ({
        making: making && {
          ...making,
          stages: making.stages.map((stage) =>
            stage.key === 'model' ? { ...stage, state: 'done', usd: 0.05 } : stage,
          ),
        },
      }))
      e.runs.cost(run, usd)
      pickUp()
    })
    await ended(run)
    assert.deepEqual([e.runs.get(run)?.cost, model(id).cost], [0.1, 0.1])
  })
}

test('a version that was kept right before the engine ended is told of', async (t) => {
  const home = await makingHome(t)
  const before = home.start()
  before.e.things.add = () => {
    throw new Error('ENOSPC')
  }
  const { run, task = '', data } = await before.make({ words: 'a red chair' })
  const { model: id } = data as { model: string }
  await waitFor(() => before.model(id).versions[0])
  const { e, within } = home.start()
  assert.equal(e.tasks.get(task)?.state, 'stopped')
  within(pickUp)
  const { state, summary, interrupted } = e.tasks.get(task) ?? {}
  assert.deepEqual([state, interrupted, e.runs.get(run)?.state], ['done', undefined, 'worked'])
  assert.match(summary ?? '', /^Made “Red chair” in \d+ s for \$0\.10$/)
  assert.equal(e.things.get(`threed:${id}`)?.title, 'Red chair')
})

test('a make that Runware no longer knows is cut off, with what its picture cost', async (t) => {
  const { e, service, run, task, id, model, file, within, ended } = await restarted(t, 'model')
  service.jobs.clear()
  within(pickUp)
  assert.equal((await ended(run)).state, 'stopped')
  const { state, line, cost } = model(id)
  assert.deepEqual([state, line, cost], ['stopped', CUT_OFF, 0.05])
  assert.deepEqual([e.tasks.get(task)?.state, e.tasks.get(task)?.summary], ['stopped', CUT_OFF])
  assert.equal(existsSync(file('Red chair/made-from/words.txt')), true)
})

test('a picture that was being drawn counts as charged, and its make is cut off', async (t) => {
  const { e, run, id, model, within } = await restarted(t, 'picture')
  within(pickUp)
  within(pickUp)
  const { state, cost, making } = model(id)
  assert.deepEqual([state, cost, making?.stages[0]?.state], ['stopped', 0.0012, 'stopped'])
  assert.deepEqual([e.runs.get(run)?.state, e.runs.get(run)?.cost], ['interrupted', 0.0012])
})

test('a make waits for a keychain that is still locked, and ends when its key is gone', async (t) => {
  const { e, service, run, within, ended } = await restarted(t, 'model')
  const { keys } = e.models
  t.mock.method(keys, 'get', async () => undefined)
  const { mock: looking } = t.mock.method(keys, 'source', async () => {
    throw new Error('The Keychain couldn’t be read.')
  })
  within(pickUp)
  await waitFor(() => (looking.callCount() > 2 ? true : undefined))
  assert.equal(e.runs.get(run)?.state, 'working')
  looking.mockImplementation(async () => undefined)
  assert.equal((await ended(run)).state, 'stopped')
  assert.equal(service.jobs.size, 1)
})
