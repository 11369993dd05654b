import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fromBase64, toBase64, toBase64Url } from './encodings.ts'

test('base64 is the same as everybody’s, whatever is left over at the end', () => {
  const bytes = Uint8Array.from({ length: 259 }, (_, at) => 255 - at)
  for (const length of [0, 1, 2, 3, 259]) {
    const part = bytes.subarray(0, length)
    const text = Buffer.from(part).toString('base64')
    assert.equal(toBase64(part), text)
    assert.equal(toBase64Url(part), Buffer.from(part).toString('base64url'))
    assert.deepEqual(fromBase64(text), new Uint8Array(part))
    assert.deepEqual(fromBase64(text.replaceAll('=', '')), new Uint8Array(part))
  }
})

for (const text of ['A', 'QU JD', 'QUJD\n', 'QUJ-', 'Q=JD']) {
  test(`${JSON.stringify(text)} isn’t base64`, () => {
    assert.throws(() => fromBase64(text), /not base64/)
  })
}
