import assert from 'node:assert/strict'
import { test } from 'node:test'
import { results } from './results.ts'

test('what no longer fits into memory can’t be read, though it was given', () => {
  const kept = results()
  const long = { data: 1, text: 'x'.repeat(251_000_000) }
  assert.deepEqual([kept.set('a', long), kept.set('b#1', long)], [true, false])
  assert.equal(kept.read('a', 'a'), long)
  assert.equal(kept.has('b#1'), true)
  assert.throws(() => kept.read('b#1', 'b'), { message: 'b gave back more than the run can keep' })
})
