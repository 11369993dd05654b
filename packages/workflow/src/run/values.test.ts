import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type GraphCondition, type GraphValue, INPUT } from '../graph.ts'
import type { NodeResult, ValueScope } from './types.ts'
import { holds, placedText, Unreadable, valueAt } from './values.ts'

const results: Record<string, NodeResult> = {
  read: { data: { a: 1, b: null, items: ['x', 'y'] }, text: 'its own words' },
  many: { data: Object.fromEntries(Array.from({ length: 60 }, (_, n) => [`f${n}`, n])), text: '' },
  [INPUT]: { data: { by: 'hand', items: [], at: 5 }, text: '' },
}
const scope: ValueScope = {
  params: { name: 'Ada' },
  items: new Map([['for-3', { name: 'row', value: ['one'] }]]),
  result: (id) => results[id] ?? assert.fail(id),
}
const literal = (value: string | number | null): GraphValue => ({ kind: 'literal', value })
const result = (node: string, path = '') =>
  ({ kind: 'result', node, path: path.split('.').filter(Boolean) }) as const
const row = (...path: string[]): GraphValue => ({ kind: 'item', loop: 'for-3', path })

test('a field that isn’t there is told with the first of many fields alone', () => {
  assert.throws(
    () => valueAt(result('many', 'x'), scope),
    /has the fields f0, .*, f49, and 10 more$/,
  )
})

test('a value is read out of params, items and results, whole or in part', () => {
  const record: GraphValue = {
    kind: 'record',
    fields: Object.fromEntries([
      ['__proto__', { kind: 'param', name: 'name', path: [] }],
      ['count', result('read', 'items.length')],
      ['first', row('0')],
      [
        'choice',
        { kind: 'first', values: [result('read', 'b'), result('read', 'gone'), literal('none')] },
      ],
    ]),
  }
  const read = valueAt({ kind: 'list', items: [record] }, scope)
  assert.deepEqual(
    JSON.stringify(read),
    '[{"__proto__":"Ada","count":2,"first":"one","choice":"none"}]',
  )
})

test('a template takes a whole result’s own words, and the text of anything else', () => {
  const parts = [result('read'), literal(' / '), result('read', 'items'), literal(null), row()]
  assert.equal(
    placedText({ kind: 'text', parts }, scope),
    'its own words / items: ["x","y"]nullitems: ["one"]',
  )
})

for (const [value, message] of [
  [
    result('read', 'items.2'),
    'read.items.2 is not there: read.items is a list of 2 items, with no 2',
  ],
  [row('01'), 'row.01 is not there: row is a list of 1 item, with no 01'],
  [result('read', 'c.d'), 'read.c.d is not there: read has the fields a, b, items'],
  [result(INPUT, 'item.x'), 'when.item.x is not there: when has the fields by, items, at'],
  [result('read', 'constructor'), 'read.constructor is not there: read has the fields a, b, items'],
  [result('read', 'b.c'), 'read.b.c is not there: read.b is empty, with no field c'],
  [result('read', 'a.c'), 'read.a.c is not there: read.a is a number, with no field c'],
] as const) {
  test(`not there: ${message}`, () => {
    assert.throws(() => valueAt(value, scope), new Unreadable(message))
  })
}

const one = literal(1)
const gone = result('read', 'gone')
const compare = (left: GraphValue, operator: '===' | '<' | '>=', right: GraphValue) =>
  ({ kind: 'compare', left, operator, right }) satisfies GraphCondition
const truthy = (value: GraphValue): GraphCondition => ({ kind: 'truthy', value })

for (const [why, condition, held] of [
  ['no other type is equal', compare(one, '===', literal('1')), false],
  ['texts are ordered letter by letter', compare(literal('10'), '<', literal('9')), true],
  ['an empty list is something', truthy(result(INPUT, 'items')), true],
  ['an empty text is nothing', { kind: 'not', condition: truthy(literal('')) }, true],
  [
    'and stops at the first that doesn’t hold',
    { kind: 'and', conditions: [compare(one, '>=', literal(2)), truthy(gone)] },
    false,
  ],
  [
    'or stops at the first that does',
    { kind: 'or', conditions: [truthy(one), truthy(gone)] },
    true,
  ],
] as const satisfies [string, GraphCondition, boolean][]) {
  test(why, () => assert.equal(holds(condition, scope), held))
}
