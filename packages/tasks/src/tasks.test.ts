import assert from 'node:assert/strict'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, test } from 'node:test'
import type { EngineEvent } from '#packages/contracts'
import { Clock, openStore } from '#packages/store'
import { tasks } from './tasks.ts'

afterEach(() => Clock.use(null))

const TASK = { id: 't-1', app: 'lab', title: 'Count the birds', now: 'Starting' }

function registry() {
  const emitted: EngineEvent[] = []
  const store = openStore({ memory: true })
  return { emitted, store, registry: tasks(store, { emit: (event) => emitted.push(event) }) }
}

test('a task reads stopped before its work is told, and is stopped once', async () => {
  Clock.use({ now: () => 1_700_000_000_000 })
  const { emitted, registry: lab } = registry()
  const added = lab.add(TASK)
  const told: unknown[] = []
  lab.onStop('lab', (task) => {
    told.push(task, lab.get('t-1')?.state)
  })

  const { now: _, ...closed } = added
  const stopped = { ...closed, state: 'stopped', ended: 1_700_000_000_000 }
  assert.deepEqual(await lab.stop('t-1'), stopped)
  assert.deepEqual(told, [added, 'stopped'])
  assert.deepEqual(emitted.slice(2), [{ kind: 'task', id: 't-1', app: 'lab' }, { kind: 'signals' }])

  assert.deepEqual(await lab.stop('t-1'), stopped)
  assert.equal(await lab.stop('t-2'), undefined)
  assert.equal(told.length, 2)
  assert.equal(emitted.length, 4)
})

test('a task keeps the time it first ended', () => {
  const { registry: lab } = registry()
  lab.add(TASK)
  Clock.use({ now: () => 1_800_000_000_000 })
  assert.equal(lab.update('t-1', { state: 'failed' })?.ended, 1_800_000_000_000)
  Clock.use({ now: () => 1_900_000_000_000 })
  lab.update('t-1', { state: 'working', now: 'Trying again' })
  assert.equal(lab.update('t-1', { state: 'done' })?.ended, 1_800_000_000_000)
  assert.equal(lab.get('t-1')?.now, undefined)
})

test('what is said to a task is handed out once, in order', () => {
  const { registry: lab } = registry()
  lab.say('t-1', 'Only the gulls')
  lab.say('t-2', 'Louder')
  lab.say('t-1', 'And the terns')
  assert.deepEqual(lab.unread('t-1'), ['Only the gulls', 'And the terns'])
  assert.deepEqual(lab.unread('t-1'), [])
})

test('an app works for whom its oldest working task is for', () => {
  const { registry: all } = registry()
  all.add({ ...TASK, id: 't-0', for: 'a done one', state: 'done' })
  all.add({ ...TASK, id: 't-1' })
  all.add({ ...TASK, id: 't-2', for: 'a chat' })
  all.add({ ...TASK, id: 't-3', for: 'a space' })
  all.add({ ...TASK, id: 't-4', app: 'design', for: 'an experiment' })
  assert.deepEqual(all.workingFor(), { lab: 'a chat', design: 'an experiment' })
})

test('a start stops every task that was left open, and says nothing', () => {
  const home = mkdtempSync(join(tmpdir(), 'tasks-'))
  try {
    const before = openStore({ home })
    const tasksBefore = tasks(before, { emit() {} })
    before.db.data.exec('begin')
    for (let n = 0; n < 1100; n++) tasksBefore.add({ ...TASK, id: `t-${n}`, state: 'waiting' })
    tasksBefore.add({ ...TASK, id: 't-done', state: 'done' })
    before.db.data.exec('commit')
    before.close()

    const after = openStore({ home })
    const tasksAfter = tasks(after, { emit: (event) => assert.fail(event.kind) })
    assert.deepEqual(tasksAfter.open(), [])
    const { state, interrupted, now, ended } = tasksAfter.get('t-0') ?? {}
    assert.deepEqual(
      [state, interrupted, now, typeof ended],
      ['stopped', true, undefined, 'number'],
    )
    assert.equal(tasksAfter.get('t-done')?.interrupted, undefined)
    after.close()
  } finally {
    rmSync(home, { recursive: true })
  }
})

const FULL = "create trigger full before update on tasks begin select raise(abort, 'full'); end"

test('a Stop reaches the work on a full disk, and again when it failed', async (t) => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const { registry: lab, store } = registry()
  const { id } = lab.add(TASK)
  const told: (string | undefined)[] = []
  lab.onStop('lab', () => {
    told.push(lab.get(id)?.state)
    if (told.length === 2) throw new Error('busy')
  })
  store.db.data.exec(FULL)
  await assert.rejects(lab.stop(id), /full/)
  store.db.data.exec('drop trigger full')
  await assert.rejects(lab.stop(id), /busy/)
  await lab.stop(id)
  await lab.stop(id)
  assert.deepEqual(told, ['working', 'stopped', 'stopped'])
})

test('an end that had to wait for room doesn’t replace a later one', async (t) => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const { registry: lab, store } = registry()
  const { id } = lab.add(TASK)
  store.db.data.exec(FULL)
  await assert.rejects(lab.stop(id), /full/)
  store.db.data.exec('drop trigger full')
  lab.update(id, { state: 'done' })
  t.mock.timers.tick(5000)
  assert.equal(lab.get(id)?.state, 'done')
})

test('an end that the disk had no room for comes once there is room', (t) => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const { registry: lab, store } = registry()
  const { id } = lab.add(TASK)
  store.db.data.exec(FULL)
  assert.throws(() => lab.update(id, { state: 'failed', summary: 'No room.' }), /full/)
  t.mock.timers.tick(5000)
  store.db.data.exec('drop trigger full')
  assert.equal(lab.get(id)?.state, 'working')
  t.mock.timers.tick(5000)
  assert.partialDeepStrictEqual(lab.get(id), { state: 'failed', summary: 'No room.' })
})
