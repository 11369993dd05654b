import assert from 'node:assert/strict'
import { test } from 'node:test'
import { cleanSegments, computeCuts } from './cuts.ts'

for (const [scores, cuts, why] of [
  [
    [
      [0.5, 0.9],
      [3, 0.4],
      [3.4, 0.6],
      [3.9, 0.5],
    ],
    [3.4],
    'the hardest of those near each other',
  ],
  [
    [
      [3, 0.6],
      [3.4, 0.6],
      [4, 0.3],
    ],
    [3, 4],
    'of two alike the first; a second apart is enough',
  ],
  [
    [
      [1, 0.3],
      [5, 0.29],
      [9, 0.3],
      [9.1, 1],
    ],
    [1, 9],
    'none too near the ends, or too soft',
  ],
] as [[number, number][], number[], string][]) {
  test(`cuts: ${why}`, () => assert.deepEqual(computeCuts(scores, 10), cuts))
}

test('segments from outside are tidied', () => {
  const raw = [
    { start: 5, end: 99 },
    { start: -2, end: 3 },
    { start: 4, end: 4.05 },
    { start: Number.NaN, end: 9 },
    { start: '1', end: 2 },
    null,
  ]
  const tidy = [
    { start: 0, end: 3 },
    { start: 5, end: 20 },
  ]
  assert.deepEqual(cleanSegments(raw, 20), tidy)
  assert.deepEqual(cleanSegments({ start: 0, end: 3 }, 20), [])
})
