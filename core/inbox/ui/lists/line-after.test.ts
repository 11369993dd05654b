import assert from 'node:assert/strict'
import { test } from 'node:test'
import { lineAfter } from './line-after.ts'

for (const [title, text, line] of [
  ['Is it up?', 'Is it up?\n\nI see the old one.', 'I see the old one.'],
  ['A very long…', 'A very long sentence', 'sentence'],
  ['A very lo…', 'A very long sentence', '…ng sentence'],
  ['Invoice 2044', 'Dear customer', 'Dear customer'],
  ['A picture', ' ', ''],
  ['Re', 'Regards from Rome', 'Regards from Rome'],
  ['Ada can you look?', '@Ada can you look? Soon.', 'Soon.'],
] as const) {
  test(`after “${title}”: “${line}”`, () => assert.equal(lineAfter(title, text), line))
}
