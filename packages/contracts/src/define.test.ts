import assert from 'node:assert/strict'
import { test } from 'node:test'
import { z } from 'zod'
import { defineFunction, TASK_JOB } from './define.ts'
import type { FunctionContext, JobKit } from './functions.ts'

for (const [name, app, owner] of [
  ['studio.add', undefined, 'studio'],
  ['calendar.today', 'google', 'google'],
  ['restart', undefined, 'restart'],
] as const) {
  test(`${name} belongs to ${owner}`, () => {
    const fn = defineFunction({
      name,
      ...(app ? { app } : {}),
      tier: 'read',
      says: 'Says it',
      input: z.object({}),
      effect: ['reads'],
      story: { doing: () => 'Reading', done: () => 'Read' },
      run: () => undefined,
    })
    assert.equal(fn.app, owner)
  })
}

test('stopping a task’s job stops the task that the call named, else the run', async () => {
  const stopped: string[] = []
  const kit = {
    stopTask: async (task: string) => void stopped.push(task),
    stopRun: () => void stopped.push('run'),
  } as unknown as JobKit
  const card = { state: 'done', summary: '', made: [], run: 'run-1' }
  const ctx = {} as FunctionContext

  await TASK_JOB.stop?.({}, { ...card, task: 'task-1' }, ctx, kit)
  await TASK_JOB.stop?.({}, card, ctx, kit)
  await TASK_JOB.stop?.({}, undefined, ctx, kit)
  assert.deepEqual(stopped, ['task-1', 'run', 'run'])
})

test('a call that left no task behind ends with its answer', async () => {
  const kit = { run: 'run-1', runEnds: () => ({ state: 'stopped' }) } as unknown as JobKit
  const ends = async (fields: { task?: string; job?: string }) => {
    const card = { state: 'done' as const, summary: 'Paused', made: [], run: 'run-1', ...fields }
    return (await TASK_JOB.ends({}, card, {} as FunctionContext, kit)).state
  }
  assert.equal(await ends({}), 'worked')
  assert.equal(await ends({ job: 'run-1' }), 'worked')
  assert.equal(await ends({ task: 'task-1' }), 'stopped')
  assert.equal(await ends({ job: 'job-7' }), 'stopped')
})
