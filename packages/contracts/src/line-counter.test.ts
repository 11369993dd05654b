import assert from 'node:assert/strict'
import { test } from 'node:test'
import { lineCounter } from './line-counter.ts'

test('places have their lines, in any order', () => {
  const lineAt = lineCounter('ab\n\nc\n')
  const lines = [0, 2, 3, 4, 5, 6, 3, 0].map(lineAt)
  assert.deepEqual(lines, [1, 1, 2, 3, 3, 4, 2, 1])
})
