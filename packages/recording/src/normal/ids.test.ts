import assert from 'node:assert/strict'
import { test } from 'node:test'
import { idsIn, standStill, uuidsIn } from './ids.ts'
import { keyOf } from './key-of.ts'

const UUID = '8c8805c9-f231-4ab1-b609-722b388114b1'
const OTHER = 'F811B7AB-4bb4-4b2d-a73d-40f8d8753105'

test('a key tells letters apart, not ids', () => {
  const request = (text: string) => keyOf({ body: [{ text }] })
  assert.match(request('x'), /^[\da-f]{64}$/)
  assert.equal(request(`of ${UUID}`), request(`of ${OTHER}`))
  assert.equal(request('run-mfx2k9qa4f09c1'), request('run-<t>4f09c1'))
  assert.notEqual(request('hello'), request('hallo'))
})

for (const [text, still] of [
  [`${UUID}/run-mfx2k9qa4f09c1`, '<uuid>/run-<id>'],
  ['run-<t>4f09c1 run-<t><id> run-<ms>-4f', 'run-<id> run-<id> run-<id>'],
  // Its first eight letters are no time of these years.
  ['long-background', 'long-background'],
] as const) {
  test(`${text} stands still`, () => {
    assert.deepEqual(standStill({ [text]: [text, 1, null] }), { [still]: [still, 1, null] })
  })
}

test('ids are listed by sorted members, a name before its value', () => {
  const value = { b: 'run-<t><id> job-<t>abc', a: 'run-mfx2k9qa4f09c1', c: undefined }
  assert.deepEqual(idsIn(value), [
    { id: 'run-mfx2k9qa4f09c1', prefix: 'run', time: 1_758_663_033_922, tail: '4f09c1' },
    { id: 'run-<t><id>', prefix: 'run' },
    { id: 'job-<t>abc', prefix: 'job', tail: 'abc' },
  ])
  assert.deepEqual(uuidsIn({ b: UUID, a: [OTHER] }), [OTHER, UUID])
})
