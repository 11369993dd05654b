import assert from 'node:assert/strict'
import { test } from 'node:test'
import { PART_BYTES } from '#packages/contracts'
import {
  fileHashOf,
  makeDeviceKey,
  makeMessage,
  wireOf,
} from '#packages/contracts/tessary-crypto.ts'
import { testHome } from '../test-home.ts'
import { fileKey, takePart } from './take-part.ts'

test('a message’s files are whole once every part came, in any order', async (t) => {
  const { n } = await testHome(t)
  const { secret, public: device } = makeDeviceKey()
  const files = [1, 2].map((fill) => new Uint8Array(PART_BYTES + 5).fill(fill))
  const rec = makeMessage(secret, {
    from: 'ada',
    device: device.id,
    to: 'bob',
    at: 1,
    words: '',
    files: files.map((bytes, index) => ({
      name: `${index}`,
      type: 'text/plain',
      size: bytes.length,
      hash: fileHashOf(bytes),
    })),
  })
  const { parts } = wireOf(rec, new Map(files.entries()))
  const message = { rec, parts: new Map() }
  const outcomes = parts.reverse().map((part) => takePart(n, message, part))
  assert.deepEqual(outcomes, ['kept', 'kept', 'kept', 'whole'])
  assert.deepEqual(n.h.files.own().readBytes(fileKey(rec.id, 1)), Buffer.from(files[1] ?? []))
  const [first] = parts
  assert.ok(first)
  assert.deepEqual(
    [takePart(n, message, first), takePart(n, message, { ...first, file: 2 })],
    ['whole', 'bad'],
  )
})
