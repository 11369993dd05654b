import assert from 'node:assert/strict'
import { test } from 'node:test'
import { batchReader } from './batch-reader.ts'

test('batches are read whole, wherever the stream is cut', () => {
  const batches = [
    { at: 1, events: [{ kind: 'setup' }] },
    { at: 2, events: [] },
  ]
  const [first, second] = batches.map((batch) => `data: ${JSON.stringify(batch)}\n\n`)
  const stream = `event: hello\ndata: {"at":0}\n\n${first}event: ping\ndata: \n\n${second}`
  for (const length of [1, 7, stream.length]) {
    const read = batchReader()
    const pieces = stream.match(new RegExp(`.{1,${length}}`, 'gs')) ?? []
    assert.deepEqual(pieces.flatMap(read), batches)
  }
})
