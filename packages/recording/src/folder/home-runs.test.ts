import assert from 'node:assert/strict'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { test } from 'node:test'
import { zipOf } from '#packages/store/src/scratch-zip.ts'
import { homeRuns } from './home-runs.ts'

test('the runs with which a recorded home ended', async (t) => {
  const dir = mkdtempSync(join(tmpdir(), 'flow-'))
  t.after(() => rmSync(dir, { recursive: true }))
  assert.deepEqual(await homeRuns(dir), [])

  const archive = join(dir, 'home-end.zip')
  writeFileSync(archive, zipOf({ 'other/data.db': 'x' }))
  assert.deepEqual(await homeRuns(dir), [])

  const database = new DatabaseSync(join(dir, 'data.db'))
  database.exec(`create table runs (json); insert into runs values ('{"id":"run-1"}')`)
  database.close()
  writeFileSync(archive, zipOf({ 'data.db': readFileSync(join(dir, 'data.db')) }))
  assert.deepEqual(await homeRuns(dir), [{ id: 'run-1' }])
})
