import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { runsThatMade } from './runs-that-made.ts'

test('the newest run that wrote a file, or something in a folder', (t) => {
  const pile = mkdtempSync(join(tmpdir(), 'lab-made-'))
  t.after(() => rmSync(pile, { recursive: true }))
  mkdirSync(join(pile, 'runs'))
  for (const [n, changed] of [
    [9, ['model/weights.pt', 'a.csv']],
    [12, ['model/config.json']],
  ] as const) {
    writeFileSync(
      join(pile, 'runs', `${String(n).padStart(4, '0')}.json`),
      JSON.stringify({ n, changed, started: n }),
    )
  }
  const madeBy = runsThatMade(pile)
  assert.deepEqual(['model', 'model/weights.pt', 'a.csv', 'b.csv'].map(madeBy), [
    12,
    9,
    9,
    undefined,
  ])
})
