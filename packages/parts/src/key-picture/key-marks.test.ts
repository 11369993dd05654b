import assert from 'node:assert/strict'
import { test } from 'node:test'
import { GREYS, keyMarks } from './key-marks.ts'

// Never change what is expected here: another version on the other side draws the same key.
test('a key has one picture for ever', async () => {
  const { marks, letters } = await keyMarks('ed25519:Grüße, Ann')
  assert.deepEqual(
    marks.map((fields) => fields.join('').match(/.{8}/g)?.join(' ')),
    [
      '22230300 33233211 12300103 31320010 00112033 13131312 01100333 10232313',
      '21331011 30101103 20303331 32122003 31100010 31331031 02002222 02000302',
    ],
  )
  assert.equal(
    letters.join(' '),
    'RUHA ZUYK LWBH XYAJ AKOZ MMML BJHZ JUUM QZJK WJKH OWZX YLOH XJAJ XZJX FARR FAHF',
  )
  assert.deepEqual(GREYS, ['#f4f4f4', '#b4b4b4', '#6c6c6c', '#1c1c1c'])
})
