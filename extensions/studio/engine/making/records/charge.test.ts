import assert from 'node:assert/strict'
import { test } from 'node:test'
import { chargeSoFar } from './charge.ts'

for (const [why, request, cost, costSource] of [
  ['nothing went out', {}, undefined, undefined],
  ['every call was refused', { calls: { all: 2, out: 0, cost: 0 } }, undefined, undefined],
  ['one of four is still out', { calls: { all: 4, out: 1, cost: 0.05 } }, 0.15, 'estimate'],
  ['the answered ones alone', { calls: { all: 4, out: 0, cost: 0.05 } }, 0.05, 'inline'],
  ['a job that the service took', { ref: 'job-1' }, 0.4, 'estimate'],
] as const) {
  test(`what an ended request may have cost: ${why}`, () => {
    const charge = chargeSoFar({ estimate: 0.4, ...request })
    assert.deepEqual({ cost: charge?.cost, costSource: charge?.costSource }, { cost, costSource })
  })
}
