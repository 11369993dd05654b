import assert from 'node:assert/strict'
import { test } from 'node:test'
import { withoutMarks } from './without-marks.ts'

for (const [piece, words] of [
  ['Done. ## Cart The **total** is right.', 'Done. Cart The total is right.'],
  ['…total** is in [the cart](src/cart.ts), see `tax`…', '…total is in the cart, see tax…'],
  ['2**3 in src/**/*.ts, issue #12', '2**3 in src/**/*.ts, issue #12'],
] as const) {
  test(`the words of “${piece}”`, () => assert.equal(withoutMarks(piece), words))
}
