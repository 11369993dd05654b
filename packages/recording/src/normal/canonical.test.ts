import assert from 'node:assert/strict'
import { test } from 'node:test'
import { canonical } from './canonical.ts'

for (const [value, json, why] of [
  [
    { b: 1, a: { d: [2, { f: 1, e: 2 }], c: null } },
    '{"a":{"c":null,"d":[2,{"e":2,"f":1}]},"b":1}',
    'sorted at every depth',
  ],
  [{ 9: 'x', 10: 'y' }, '{"10":"y","9":"x"}', 'numbers sort as texts'],
  [{ a: undefined, b: [undefined] }, '{"b":[null]}', 'no value, no member'],
  [{ at: new Date(0) }, '{"at":"1970-01-01T00:00:00.000Z"}', 'dates as JSON writes them'],
] as const) {
  test(`${json}: ${why}`, () => assert.equal(canonical(value), json))
}
