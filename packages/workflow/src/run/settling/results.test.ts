import assert from 'node:assert/strict'
import { test } from 'node:test'
import { results } from './results.ts'

test('what no longer fits into memory can’t be read, though it was given', () => {
  const runResults = results()
  const long = { data: 1, text: 'x'.repeat(251_000_000) }
  assert.deepEqual([runResults.set('a', long), runResults.set('b#1', long)], [true, false])
  assert.equal(runResults.read('a', 'a'), long)
  assert.equal(runResults.has('b#1'), true)
  assert.throws(() => runResults.read('b#1', 'b'), {
    message: 'b gave back more than the run can keep',
  })
})
