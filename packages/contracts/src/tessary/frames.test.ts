/*
 * Pins the exact text that frame signing and sealing cover, then runs `checkFrame` over a table of
 * frames, each with a receiving clock and the expected answer. The rows vary one good frame, so a
 * refusal comes from the part that was changed. The verifier is a stub that accepts one key and
 * one signature, which keeps real cryptography out of it.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fromUtf8 } from './encodings.ts'
import { checkFrame, type Frame, frameBytes, frameHead } from './frames.ts'
import { FRAME_WINDOW_MS } from './limits.ts'

const frame: Frame = { v: 1, from: 'a', to: 'b', n: 8, at: 5, kind: 'link', body: 'B', sig: 'good' }
const hash = 'ab'.repeat(32)
const keys = { signPub: 'S', sealPub: 'L' }

test('all that stands open in a frame is signed, and binds its body', () => {
  const whole = { ...frame, head: hash, handle: 'ada', keys }
  // Both texts end alike; only the label and the body `"B"` differ between them. Absent parts
  // leave no gap, as the last assertion shows.
  const tail = `"${hash}",["handle","ada"],["keys","S","L"]]`
  assert.equal(fromUtf8(frameBytes(whole)), `["tessary.frame.v1",1,"a","b",8,5,"link","B",${tail}`)
  assert.equal(fromUtf8(frameHead(whole)), `["tessary.frame-head.v1",1,"a","b",8,5,"link",${tail}`)
  assert.equal(
    fromUtf8(frameBytes({ ...frame, keys })),
    '["tessary.frame.v1",1,"a","b",8,5,"link","B",["keys","S","L"]]',
  )
})

/**
 * The frame’s `at` is 5, so this is the last moment it still passes; one millisecond more is
 * stale.
 */
const late = 5 + FRAME_WINDOW_MS
for (const [name, received, now, answer] of [
  ['good', frame, 5, 'ok'],
  ['ten minutes old', frame, late, 'ok'],
  ['older', frame, late + 1, 'stale'],
  ['from a clock ten minutes ahead', { ...frame, at: late }, 5, 'ok'],
  ['from a clock further ahead', { ...frame, at: late + 1 }, 5, 'stale'],
  ['taken before', { ...frame, n: 7 }, 5, 'replay'],
  ['badly signed', { ...frame, sig: 'bad' }, 5, 'signature'],
  ['signed by what throws', { ...frame, sig: 'throws' }, 5, 'signature'],
  ['malformed, from a stranger', { from: 'c' }, 5, 'untrusted'],
  ['nothing', null, 5, 'untrusted'],
  ['with an empty head', { ...frame, head: null }, 5, 'signature'],
  ['with a head in capitals', { ...frame, head: hash.toUpperCase() }, 5, 'signature'],
  ['with a short handle', { ...frame, handle: 'ab' }, 5, 'signature'],
  ['with an unsigned key', { ...frame, keys: { ...keys, more: 'x' } }, 5, 'signature'],
  ['of an unknown kind', { ...frame, kind: 'order' }, 5, 'signature'],
] as const) {
  test(`a frame ${name}: ${answer}`, () => {
    const checked = checkFrame(received, {
      trusted: [{ id: 'a', signPub: 'S' }],
      // The good frame’s 8 passes; a repeated 7 is a replay, since the number must be greater.
      lastN: () => 7,
      now,
      // Malformed rows keep the signature `good`, so their refusal comes from the shape check
      // before this is called.
      verify(signPub, _bytes, sig) {
        if (sig === 'throws') throw new Error('no signature')
        return signPub === 'S' && sig === 'good'
      },
    })
    assert.equal(checked.ok ? 'ok' : checked.why, answer)
  })
}
