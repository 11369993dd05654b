import assert from 'node:assert/strict'
import { test } from 'node:test'
import { automationRun as run, testHost } from '../test-host.ts'
import { lastRunIn, runOf, runsIn, writeRun } from './runs.ts'

test('the runs of a folder, the latest first', (t) => {
  const { folder, write, within } = testHost(t)
  within(() => {
    for (const id of ['run-b', 'run-a', 'run-c']) writeRun(folder, run(id, 1))
    write('runs/run-d.json', 'half a ru')
    const ids = [...runsIn(folder)].map(({ id }) => id)
    assert.deepEqual(ids, ['run-c', 'run-b', 'run-a'])
    assert.equal(runOf(folder, 'run-b')?.id, 'run-b')
    assert.equal(runOf(folder, '../runs/run-b'), undefined)
  })
})

test('the last run is that of the person’s or the trigger’s, as it is now', (t) => {
  const { folder, within } = testHost(t)
  within(() => {
    assert.equal(lastRunIn(folder), undefined)
    writeRun(folder, run('run-a', 1))
    writeRun(folder, run('run-b', 2, { check: true }))
    assert.equal(lastRunIn(folder)?.id, 'run-a')
    writeRun(folder, run('run-a', 1, { state: 'done', finished: 3 }))
    writeRun(folder, run('run-c', 4, { check: true }))
    assert.equal(lastRunIn(folder)?.state, 'done')
    writeRun(folder, run('run-d', 5))
    assert.equal(lastRunIn(folder)?.id, 'run-d')
    folder.remove('runs/run-d.json')
    assert.equal(lastRunIn(folder)?.id, 'run-a')
  })
})
