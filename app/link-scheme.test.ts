import assert from 'node:assert/strict'
import { test } from 'node:test'
import { schemeLinkIn, schemeLinkOf } from './link-scheme.ts'

const MARK = `.${'0'.repeat(32)}`
const SECRET = `#${'a'.repeat(22)}`

for (const [link, taken, why] of [
  [`thetessary://i/ada${SECRET}${MARK}`, true, 'the shortest handle'],
  [`thetessary://i/ada/${SECRET}${MARK}~${'Z'.repeat(200)}`, true, 'a slash and the longest tail'],
  [`thetessary://i/${'a'.repeat(25)}${SECRET}${MARK}`, false, 'the handle is too long'],
  [`thetessary://i/ab${SECRET}${MARK}`, false, 'the handle is too short'],
  [`thetessary://i/ada#${'a'.repeat(21)}${MARK}`, false, 'the secret is too short'],
  [`thetessary://i/ada${SECRET}.${'A'.repeat(32)}`, false, 'the mark has capitals'],
  [`thetessary://i/ada${SECRET}${MARK}~${'Z'.repeat(201)}`, false, 'the tail is too long'],
  [`thetessary://i/ada${SECRET}${MARK}\nthetessary://i/ada`, false, 'more follows'],
] as const) {
  test(`a link is ${taken ? 'taken' : 'dropped'}: ${why}`, () => {
    assert.equal(schemeLinkOf(` ${link} `), taken ? link : undefined)
  })
}

test('the first link among arguments is taken', () => {
  const link = `thetessary://i/ada${SECRET}${MARK}`
  assert.equal(schemeLinkIn(['--flag', `${link} `, link.replace('ada', 'bob')]), link)
  assert.equal(schemeLinkIn(['.']), undefined)
})
