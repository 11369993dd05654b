import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Sample } from './samples.ts'
import { timeLeft, type WorkLeft } from './time-left.ts'

const LIMITS = { user: 2, heavy: 1, light: 2, rest: 0.25 }
/** A loop of ten seconds made in one. */
const LOOP: Sample = { type: 'proxy', ms: 1000, seconds: 10 }

for (const [why, left, samples, seconds] of [
  ['first reads take a usual time', { heavy: {}, reads: 10, files: 10 }, [], 2],
  ['the last ones are being read', { heavy: {}, reads: 0, files: 2 }, [], 0],
  ['of videos nothing is known yet', { heavy: { proxy: 60 }, reads: 10, files: 10 }, [], null],
  ['one video tells too little', { heavy: { proxy: 60 }, reads: 0, files: 0 }, [LOOP], null],
  ['the heavy lane’s rests count', { heavy: { proxy: 80 }, reads: 0, files: 0 }, [LOOP, LOOP], 10],
  [
    'a video that hardly moves on',
    { heavy: { proxy: 1 }, reads: 0, files: 0 },
    [1, 2].map(() => ({ ...LOOP, ms: 9e6 })),
    13,
  ],
] satisfies [string, WorkLeft, Sample[], number | null][]) {
  test(`the time left: ${why}`, () => assert.equal(timeLeft(left, samples, LIMITS), seconds))
}
