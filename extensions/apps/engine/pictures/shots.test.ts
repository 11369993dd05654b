import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { latestShot, shotFile, shotsOf } from './shots.ts'

test('pictures are counted by number, and other files aren’t pictures', (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'shots-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  assert.deepEqual(shotsOf(folder), [])
  assert.equal(latestShot(folder), undefined)

  mkdirSync(join(folder, '.shots'))
  for (const n of [9, 10, 1]) writeFileSync(shotFile(folder, n), '')
  for (const name of ['notes.png', '07.png']) writeFileSync(join(folder, '.shots', name), '')
  assert.deepEqual(shotsOf(folder), [1, 9, 10])
  assert.equal(latestShot(folder)?.n, 10)
})
