/*
 * Seals one key file as the file loads, then checks which passcodes and changed fields still open
 * it, and which texts are read as a key file.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openKeyFile, readKeyFile, sealKeyFile } from './key-file.ts'

const phrase = 'Zoë’s café'
const plain = { secret: { sign: 'a', seal: 'b' } }
/**
 * Sealed with the composed accents and opened below with the split ones, which works because both
 * are normalized to NFKC before the key is derived.
 */
const file = await sealKeyFile({
  kind: 'recovery',
  handle: 'ada',
  plain,
  passcode: phrase.normalize('NFC'),
  made: 1700000000000,
})
const closed = { ok: false, why: 'passcode' }

// Kind and handle are authenticated with the sealed text, so changing either fails just like a
// wrong phrase.
for (const [what, given, passcode, opened] of [
  ['the phrase in other bytes', file, phrase.normalize('NFD'), { ok: true, plain }],
  ['another phrase', file, 'Zoe’s cafe', closed],
  ['another kind', { ...file, kind: 'phone' as const }, phrase, closed],
  ['another handle', { ...file, handle: 'eve' }, phrase, closed],
  ['a nonce that was cut', { ...file, nonce: file.nonce.slice(4) }, phrase, closed],
] as const) {
  test(`a key file with ${what} ${opened.ok ? 'opens' : 'stays closed'}`, async () => {
    assert.deepEqual(await openKeyFile(given, passcode), opened)
  })
}

test('only a key file of this version is read as one', () => {
  const read = (given: object) => readKeyFile(JSON.stringify(given))
  const { the, ...unnamed } = file
  assert.deepEqual(read(file), file)
  assert.deepEqual(
    [read({ ...file, v: 2 }), read(unnamed), readKeyFile('{')],
    [undefined, undefined, undefined],
  )
})
