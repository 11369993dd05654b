import assert from 'node:assert/strict'
import { test } from 'node:test'
import { short } from './short.ts'

for (const [words, line, why] of [
  ['  \n ', '', 'blank words stay none'],
  ['a\n  poem', 'a poem', 'white space is one blank'],
  ['twenty letters long!', 'twenty letters long!', 'exactly the most stays whole'],
  ['twenty letters longer', 'twenty letters…', 'it is cut at a blank'],
  ['a verylongwordindeedyes', 'a verylongwordindee…', 'but not in the first half'],
  ['twelve words, or – so many', 'twelve words, or…', 'no mark is left at the cut'],
  ['eighteen-letters-x😀 more', 'eighteen-letters-x…', 'an emoji isn’t halved'],
] as const) {
  test(`short words: ${why}`, () => assert.equal(short(words, 20), line))
}
