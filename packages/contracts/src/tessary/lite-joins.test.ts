/*
 * Plays both sides of a join: a computer’s ask is made and then opened with the phone’s secret,
 * and the phone’s answers are signed and then read with the computer’s. A table holds good answers
 * against ones that differ in a single place. The last test reads a pasted link and a blank device
 * name.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { isRecord } from '../is-record.ts'
import { makeDeviceKey, verify } from './device-keys.ts'
import {
  liteJoinBytes,
  makeJoinAsk,
  nameLine,
  readJoinAnswer,
  readWorkLink,
  workProof,
} from './lite-joins.ts'
import { pairHash } from './proofs.ts'
import { openFrame, signedFrame } from './sealing.ts'

const mac = makeDeviceKey()
const phone = makeDeviceKey()
const root = { ...phone.public, kind: 'web' as const, since: 1 }
/**
 * 22 characters, the fewest a work link’s secret may have, so cutting one off is enough to have it
 * refused below.
 */
const work = 'w'.repeat(22)

test('a phone can check who asks to join it', () => {
  const ask = { id: 'ask', handle: 'ada', root, name: 'Desk', form: 'mini', work } as const
  const frame = makeJoinAsk(mac.secret, { ...ask, n: 1, now: 5 })
  const { id, signPub, sealPub } = mac.public
  assert.deepEqual(
    { keys: frame.keys, handle: frame.handle },
    { keys: { signPub, sealPub }, handle: 'ada' },
  )

  const body = openFrame(phone.secret, frame, mac.public)
  assert.ok(isRecord(body))
  // Built from the devices’ own ids, not from what the body claims, so the proofs are held against
  // the real pair.
  const join = { handle: 'ada', root: root.id, mac: id }
  assert.ok(verify(signPub, liteJoinBytes(join), String(body.proof)))
  assert.deepEqual(body.work, { hash: pairHash(work), proof: workProof(work, join) })
  // The ask names no system, and its key is then absent from the body, not there without a value.
  assert.deepEqual(Object.keys(body), 'said id handle root name form proof work'.split(' '))
})

// Rows that change the frame have an empty body, because they are refused before the body is
// looked at. A name of 65 characters is one over the limit: it is dropped, but the phone has still
// joined.
for (const [name, body, change, answer] of [
  [
    'joined',
    { said: 'joined', id: 'ask', name: ' My  phone ' },
    {},
    { said: 'joined', name: 'My phone' },
  ],
  [
    'joined, by an endless name',
    { said: 'joined', id: 'ask', name: 'x'.repeat(65) },
    {},
    { said: 'joined' },
  ],
  ['refused', { said: 'refused', id: 'ask' }, {}, { said: 'refused' }],
  ['to another ask', { said: 'joined', id: 'other' }, {}, { why: 'an answer to another ask' }],
  ['of another sort', { said: 'ask', id: 'ask' }, {}, { why: 'not an answer' }],
  ['to another device', {}, { to: root.id }, { why: 'not for this device' }],
  ['from another device', {}, { from: mac.public.id }, { why: 'not from the lite root' }],
  ['that was changed', {}, { at: 6 }, { why: 'signature' }],
  ['sealed to another', {}, { toSealPub: phone.public.sealPub }, { why: 'it doesn’t open' }],
  ['of another kind', {}, { kind: 'link' }, { why: 'not a join frame' }],
] as const) {
  test(`the phone’s answer ${name}`, () => {
    const toSealPub = 'toSealPub' in change ? change.toSealPub : mac.public.sealPub
    const sent = { from: root.id, to: mac.public.id, n: 1, now: 5, kind: 'join' as const }
    const frame = signedFrame(phone.secret, { ...sent, plainBody: body, toSealPub })
    // The change goes over the frame after signing, so `at: 6` breaks the signature. The sealing
    // key is taken out, since it did its work before that: such a frame is signed well and fails
    // only when opened.
    const { toSealPub: _, ...changed } = { toSealPub, ...change }
    const check = { secret: mac.secret, root, id: 'ask', now: 5, lastN: () => 0 }
    assert.deepEqual(readJoinAnswer({ ...frame, ...changed }, check), answer)
  })
}

test('a phone’s link and names are read strictly', () => {
  const origin = 'https://relay.example'
  assert.deepEqual(readWorkLink(` ${origin}/w/ada/#${work}`), {
    origin,
    handle: 'ada',
    secret: work,
  })
  // One slash behind the handle is accepted, as above, but two are not.
  for (const link of [
    `ftp://relay.example/w/ada#${work}`,
    `${origin}/w/ada//#${work}`,
    `${origin}/w/ad#${work}`,
    `${origin}/w/ada#${work.slice(1)}`,
  ]) {
    assert.equal(readWorkLink(link), undefined)
  }
  assert.equal(nameLine('  '), undefined)
})
