import assert from 'node:assert/strict'
import { test } from 'node:test'
import { spreadLanes } from './layout.ts'

test('lanes lie as near as they can to those wanted', () => {
  const wishes = [
    [0, 0, 0],
    [-2, 3],
    [0, 0.5, 5],
  ]
  assert.deepEqual(wishes.map(spreadLanes), [
    [-1, 0, 1],
    [-2, 3],
    [0, 1, 5],
  ])
})
