import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fixed } from './fixed.ts'

for (const [value, decimals, text, why] of [
  [1.005, 2, '1.01', 'a half as written, not as the machine holds it'],
  [-0.125, 2, '-0.13', 'away from zero'],
  [-0.0001, 3, '0.000', 'a zero has no sign'],
  [1e-7, 3, '0.000', 'numbers that are written with an exponent'],
  [2.4916666, 4, '2.4917', 'anything else as usual'],
] as const) {
  test(`${value} is ${text}: ${why}`, () => assert.equal(fixed(value, decimals), text))
}
