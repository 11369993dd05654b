import assert from 'node:assert/strict'
import { test } from 'node:test'
import { accountIdOf, slotOf } from './account-id.ts'

for (const [text, id, why] of [
  ['@Ada  Lovelace', 'ada-lovelace', 'blanks become one dash'],
  ['--x.', 'x', 'signs at the ends go'],
  ['Client', 'client-account', 'a key name of its own stays free'],
  ['ada+work@example.com', 'ada+work@example.com', 'an address stays as it is'],
  ['Мастерская', 'a-40c46c59', 'a name in other letters still has an id'],
  ['  ', undefined, 'nobody was named'],
] as const) {
  test(`the account of “${text}”: ${why}`, () => assert.equal(accountIdOf(text), id))
}

test('a sign-in that names no account is for a new one', () => {
  assert.deepEqual([slotOf(undefined), slotOf('Ada')], ['+', 'ada'])
})
