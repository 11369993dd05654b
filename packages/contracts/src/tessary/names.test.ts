/*
 * Runs nameOf over a table of raw names, one test per row, and compares the one-line result.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { nameOf } from './names.ts'

// The joiner inside the family emoji is neither a control character nor a direction sign, so it
// survives.
for (const [given, name, why] of [
  [' Ann\n Lee ', 'Ann Lee', 'one line'],
  ['\u202eeel nnA\u0000', 'eel nnA', 'it turns nothing around it'],
  ['👩‍👧 Ann', '👩‍👧 Ann', 'joined signs stay joined'],
  [' \n', undefined, 'no name'],
  ['a'.repeat(90), 'a'.repeat(64), 'no longer than a row'],
] as const) {
  test(`the name ${JSON.stringify(given.slice(0, 12))}: ${why}`, () => {
    assert.equal(nameOf(given), name)
  })
}
