import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ChainLink } from '#packages/contracts/tessary-crypto.ts'
import { testDevice, testList } from '../test-home.ts'
import { checkedHead } from './checked-head.ts'

const [mac, phone, other] = [testDevice('mac'), testDevice(), testDevice('mac')]
const list = testList('bob', [mac], [mac, phone], [mac])
const [first, second, third] = list as [ChainLink, ChainLink, ChainLink]
const forged = { ...third, at: 7 }

for (const [what, links, after, holds] of [
  ['that is whole', list, undefined, true],
  ['that goes on from the link held', list, second, true],
  ['with a forged link', [first, second, forged], undefined, false],
  ['with a forged link after the one held', [first, second, forged], second, false],
  ['of somebody else’s after the one held', testList('bob', [other]), second, true],
  ['that is no list', { 0: first }, second, false],
  ['of something else', [null, 7], second, false],
] as const) {
  test(`a list ${what} ${holds ? 'has' : 'has no'} head`, () => {
    assert.equal(checkedHead('bob', links, { after }) !== undefined, holds)
    assert.equal(checkedHead('ada', links, { after }), undefined)
    assert.equal(checkedHead('bob', links, { after, root: phone.id }), undefined)
  })
}
