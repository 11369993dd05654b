import assert from 'node:assert/strict'
import { test } from 'node:test'
import { keyframeFrames } from './keyframes.ts'

for (const [why, clock, count, frames] of [
  ['from the first to the last', {}, 3, [0, 60, 119]],
  ['one photo begins the clip', {}, 1, [0]],
  ['each on a step', { frameStep: 8 }, 4, [0, 40, 72, 112]],
  ['none beyond the highest', { frameStep: 8, maxFrame: 100 }, 2, [0, 96]],
] as const) {
  test(`photos along 5 s: ${why}`, () => {
    assert.deepEqual(keyframeFrames(clock, 5, count), frames)
  })
}
