import assert from 'node:assert/strict'
import { test } from 'node:test'
import { keptData } from './kept-data.ts'

const ten = Array.from({ length: 10 }, () => 'x'.repeat(9998))
const circular: unknown[] = []
circular.push(circular)

for (const [why, value, kept] of [
  ['64,000 characters of JSON are kept whole', 'x'.repeat(63_998), { data: 'x'.repeat(63_998) }],
  ['one more isn’t kept', 'x'.repeat(63_999), {}],
  ['a list is halved until it fits', ten, { data: ten.slice(0, 5), more: 5 }],
  [
    'and so are the items of a record, which keeps its other fields',
    { items: ten, of: 'x' },
    { data: { items: ten.slice(0, 5), of: 'x' }, more: 5 },
  ],
  ['nothing is left of a list whose first item is too long', ['x'.repeat(64_000), 1], {}],
  ['nor of a record that is too long without its items', { a: 'x'.repeat(64_000), items: [] }, {}],
  ['what JSON can’t hold counts as too long', [1, 2, circular, 3], { data: [1, 2], more: 2 }],
] as const) {
  test(why, () => assert.deepEqual(keptData(value), kept))
}
