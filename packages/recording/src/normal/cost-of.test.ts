import assert from 'node:assert/strict'
import { test } from 'node:test'
import { costOf } from './cost-of.ts'

for (const [who, answer, cost] of [
  ['openrouter', 'data: {"usage":{"cost":1.5e-3}}', 0.0015],
  ['openrouter', '{"cost":2}', undefined],
  ['claude', '{"total_cost_usd":1}\n{"total_cost_usd": 2.5}', 2.5],
  ['openrouter', '{"usage":{},"cost":1.2.3}', undefined],
  ['runware', '{"data":[{"cost":0.5},null,{"cost":"1"},{"cost":0.25}]}', 0.75],
  ['runware', '{"data":[{}]}', undefined],
  ['runware', 'null', undefined],
  ['runware', 'busy', undefined],
] as const) {
  test(`${who}: ${answer}`, () => assert.equal(costOf(who, answer), cost))
}
