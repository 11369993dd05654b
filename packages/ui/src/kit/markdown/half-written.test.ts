import assert from 'node:assert/strict'
import { test } from 'node:test'
import { withoutHalfMarks } from './half-written.ts'

for (const [written, shown, why] of [
  ['It is **very', 'It is **very**', 'strong from its first letter on'],
  ['It is **', 'It is ', 'a mark alone says nothing'],
  ['It is **very**', 'It is **very**', 'it has ended'],
  ['* It is *ve', '* It is *ve*', 'the first star is a list’s'],
  ['Run `npm', 'Run `npm`', 'code'],
  ['`**` and **b', '`**` and **b**', 'marks in code are none'],
  ['See [the map](https://teashop.ex', 'See the map', 'a link without its end'],
  ['See ![the map](/a.p', 'See ', 'a picture'],
  ['Three ways:\n-', 'Three ways:', 'no heading for a moment'],
  ['- **One\n- two', '- **One\n- two', 'only its last line is still written'],
  ['Sizes:\n| a | b |\n| --', 'Sizes:', 'a table that is none yet'],
  ['| a |\n| - |\n| **x', '| a |\n| - |\n| **x**', 'a table’s row'],
  ['```ts\nconst a = b**c', '```ts\nconst a = b**c', 'code is as it is'],
  ['['.repeat(4000), '', 'a line of nothing but brackets'],
  ['['.repeat(90_000), '['.repeat(90_000), 'more of them than can be closed'],
] as const) {
  test(`half written: ${why}`, () => assert.equal(withoutHalfMarks(written), shown))
}
