/*
 * Exercises the device keys, sealing, frames and proofs together, with real cryptography and
 * nothing mocked. Three devices made once serve most tests: ada sends, bob receives, and eve is
 * the outsider whose keys must fail. Fixed keys serve only where exact output is compared.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { isDevicePublic, makeDeviceKey, publicOf, verify } from './device-keys.ts'
import { fromBase64, toBase64, utf8 } from './encodings.ts'
import { frameBytes } from './frames.ts'
import {
  checkFriendProof,
  checkJoinProof,
  friendProof,
  joinProof,
  makePairDigits,
  makePairSecret,
} from './proofs.ts'
import { open, openFrame, seal, signedFrame } from './sealing.ts'
import { signRequest } from './signed-requests.ts'

const ada = makeDeviceKey()
const bob = makeDeviceKey()
const eve = makeDeviceKey()

const KEY = 'AAECAwQFBgcAAQIDBAUGBwABAgMEBQYHAAECAwQFBgc='
const keys = { sign: KEY, seal: KEY }

// The expected strings pin the byte format. A change in how ids, keys or signed requests are
// encoded fails here, even if this code would still agree with itself.
test('keys, ids and signed requests are those that every other device makes', () => {
  assert.deepEqual(publicOf(keys), {
    id: 'a3588b469f30a33e77d9c263c3a83e69',
    signPub: '56lu8H5m6pI38DpGdLv0OowcnrJ+3SOftawJhzWvsN8=',
    sealPub: 'QaXaNWL6ZRe7Y+5oWrEn3NmyEgAOFsBqteyFEePlTyA=',
  })
  assert.deepEqual(signRequest(keys, { method: 'get', path: '/connect', time: 1700000000000 }), {
    'x-device': 'a3588b469f30a33e77d9c263c3a83e69',
    'x-time': '1700000000000',
    'x-signature':
      'QmrR1II9KjsvBo2+iiT3B5cAdKz2WTyTE15Sys+ITnTHiA3gHghoAkAxAM6HvBysrOUkfMRWt/iYLPYJlMIFCQ==',
  })
})

test('a device’s id is that of its own two keys', () => {
  const { id, signPub, sealPub } = ada.public
  const longer = toBase64(new Uint8Array([...fromBase64(sealPub), 0]))
  assert.ok(isDevicePublic(ada.public))
  // In turn: an id in capitals, the two keys swapped, a sealing key one byte too long, and one
  // that isn't a key at all.
  for (const device of [
    { id: id.toUpperCase(), signPub, sealPub },
    { id, signPub: sealPub, sealPub: signPub },
    { id, signPub, sealPub: longer },
    { id, signPub, sealPub: '?' },
  ]) {
    assert.equal(isDevicePublic(device), false)
  }
})

test('what is sealed opens for its addressee alone, and only as from its sender', () => {
  const bound = utf8('bound')
  const sealed = seal(bob.public.sealPub, ada.secret, { words: 'hé' }, bound)
  assert.deepEqual(open(bob.secret, ada.public.sealPub, sealed, bound), { words: 'hé' })
  // Each sealing draws a fresh random nonce, so the same value never gives the same text to
  // compare.
  assert.notEqual(seal(bob.public.sealPub, ada.secret, { words: 'hé' }, bound), sealed)

  // Ada and bob agree on the same shared secret, but the key also depends on who sends and who
  // receives. The sender therefore can't open her own words as if bob had written them.
  assert.throws(() => open(ada.secret, bob.public.sealPub, sealed, bound))
  assert.throws(() => open(eve.secret, ada.public.sealPub, sealed, bound))
  assert.throws(() => open(bob.secret, eve.public.sealPub, sealed, bound))
  assert.throws(() => open(bob.secret, ada.public.sealPub, sealed, utf8('other')))
  // One byte less than the 24 of the nonce and the 16 of the tag, so open refuses it before any
  // decryption.
  const short = toBase64(new Uint8Array(39))
  assert.throws(() => open(bob.secret, ada.public.sealPub, short, bound), /sealed body too short/)
  // JSON has no text for undefined, so jsonBytes throws instead of sealing nothing.
  assert.throws(() => seal(bob.public.sealPub, ada.secret, undefined, bound), /nothing to seal/)
})

test('a frame is signed and opens, until anything that stands open in it is changed', () => {
  const frame = signedFrame(ada.secret, {
    from: ada.public.id,
    to: bob.public.id,
    n: 3,
    now: 5,
    kind: 'link',
    plainBody: { yes: true },
    toSealPub: bob.public.sealPub,
    head: '',
    handle: 'ada',
    keys: ada.public,
  })
  const { signPub, sealPub } = ada.public
  assert.deepEqual(Object.keys(frame), 'v from to n at kind handle keys body sig'.split(' '))
  // Only the two public keys are copied from what was passed in; the device's id is left behind.
  assert.deepEqual(frame.keys, { signPub, sealPub })
  assert.ok(verify(signPub, frameBytes(frame), frame.sig))
  assert.deepEqual(openFrame(bob.secret, frame, ada.public), { yes: true })

  // Each change must fail twice over. The signature covers the head, and the head is also bound to
  // the sealed body, so openFrame throws although it checks no signature itself.
  for (const change of [{ n: 4 }, { at: 6 }, { kind: 'knock' }, { handle: 'eve' }] as const) {
    const changed = { ...frame, ...change }
    assert.equal(verify(signPub, frameBytes(changed), frame.sig), false)
    assert.throws(() => openFrame(bob.secret, changed, ada.public))
  }
})

test('a proof holds for its own secret, people and devices', () => {
  const secret = makePairSecret()
  const join = { purpose: 'device', handle: 'ada', mac: 'm', device: 'd', secret } as const
  const joined = joinProof(bob.secret, join)
  const people = { maker: 'ada', makerRoot: 'a', opener: 'bob', openerRoot: 'b' }
  const befriended = friendProof(secret, people)

  // The shorter proof must come back false, not throw: timingSafeEqual throws on unequal lengths,
  // so the lengths are compared first.
  assert.deepEqual(
    {
      join: checkJoinProof(bob.public.signPub, join, joined),
      otherPurpose: checkJoinProof(bob.public.signPub, { ...join, purpose: 'computer' }, joined),
      otherKey: checkJoinProof(eve.public.signPub, join, joined),
      friend: checkFriendProof(secret, people, befriended),
      otherRoot: checkFriendProof(secret, { ...people, openerRoot: 'c' }, befriended),
      otherSecret: checkFriendProof(makePairSecret(), people, befriended),
      shorter: checkFriendProof(secret, people, befriended.slice(1)),
      number: checkFriendProof(secret, people, 7),
    },
    {
      join: true,
      otherPurpose: false,
      otherKey: false,
      friend: true,
      otherRoot: false,
      otherSecret: false,
      shorter: false,
      number: false,
    },
  )
  assert.match(secret, /^[A-Za-z0-9_-]{22}$/)
  // Small numbers keep their leading zeros: 42 becomes 000042.
  assert.match(makePairDigits(), /^\d{6}$/)
})
