import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { memoryIn } from './memory-in.ts'

for (const [why, before, after] of [
  ['nothing was remembered yet', undefined, { seen: 2 }],
  ['other keys stay', '{"seen":1,"last":"a"}', { seen: 2, last: 'a' }],
  ['a list holds no keys', '[1]', { seen: 2 }],
  ['a damaged file is not written over', '{"seen":1', /^state\.json .* is not JSON/],
  ['nor one that can’t be read', null, /^state\.json .* cannot be read/],
] as const) {
  test(why, (t) => {
    const folder = mkdtempSync(join(tmpdir(), 'memory-'))
    t.after(() => rmSync(folder, { recursive: true }))
    const file = join(folder, 'state.json')
    if (before === null) mkdirSync(file)
    else if (before !== undefined) writeFileSync(file, before)

    const memory = memoryIn(folder)
    if (after instanceof RegExp) {
      assert.throws(memory.read, { message: after })
      assert.throws(() => memory.save({ seen: 2 }), { message: after })
      return
    }
    memory.save({ seen: 2 })
    assert.equal(readFileSync(file, 'utf8'), `${JSON.stringify(memory.read(), null, 2)}\n`)
    assert.deepEqual(memory.read(), after)
  })
}
