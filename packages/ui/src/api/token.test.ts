import assert from 'node:assert/strict'
import { test } from 'node:test'
import { tokenIn } from './token.ts'

for (const [pasted, token] of [
  ['Open the window at http://localhost:5180/?token=a%2Bb (and give', 'a+b'],
  ['http://localhost:5180/?token=ab#/chat/1', 'ab'],
  [' ab\n', 'ab'],
] as const) {
  test(`the token in “${pasted.trim()}”`, () => assert.equal(tokenIn(pasted), token))
}
