import assert from 'node:assert/strict'
import { test } from 'node:test'
import { lineOf } from './line-of.ts'

for (const [text, line, why] of [
  ['```ts\ncode\n```\n\n## What **changed**\nMore', 'What changed', 'code isn’t shown, nor marks'],
  ['  3) `Third` thing', 'Third thing', 'a number is a mark'],
  ['-5 degrees', '-5 degrees', 'a dash before a word is none'],
  ['\n \n', '', 'nothing is left of blanks'],
  ['one two three', 'one two…', 'a long line ends with a whole word'],
  ['onetwothreefour', 'onetwothree…', 'and a long word is cut'],
] as const) {
  test(`a line of ${JSON.stringify(text)}: ${why}`, () => assert.equal(lineOf(text, 12), line))
}
