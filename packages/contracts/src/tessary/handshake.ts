import { createHash, hkdfSync, randomBytes, timingSafeEqual } from 'node:crypto'
import { xchacha20poly1305 } from '@noble/ciphers/chacha.js'
import { isRecord } from '../is-record.ts'
import type { DeviceSecret } from './device-keys.ts'
import { fromBase64, toBase64, toHex, utf8 } from './encodings.ts'
import { agree, KEY_BYTES, rawPublic } from './raw-keys.ts'
import { NONCE } from './sealing.ts'

/*
 * Two devices that know each other’s sealing keys agree on fresh ones for a session. It is the
 * KK pattern of https://noiseprotocol.org/noise.html with empty payloads.
 */
const PROTOCOL = utf8('Noise_KK_25519_XChaChaPoly_SHA256 tessary.session.v1')
const PROLOGUE = utf8('tessary.session.v1')
const EMPTY = new Uint8Array()

/** What two devices agreed on. Whoever lets it go overwrites its keys. */
export interface FrameSession {
  /** 32 hex digits, the same on both sides. */
  id: string
  /** The key of what this device sends. */
  tx: Uint8Array
  /** The key of what it receives. */
  rx: Uint8Array
  /** The highest frame number sent, and the highest opened. */
  sent: number
  got: number
}

export interface HandshakeBody {
  hs: 'start' | 'answer'
  /** The sender’s key for this handshake alone. */
  e: string
  /** Closes the message: only who has the right keys can make it. */
  c: string
  /** In a start: the highest frame number that its sender ever opened from the other. */
  got?: number
}

/** What the side that started keeps until the answer comes. */
export interface StartedHandshake {
  ephemeral: Uint8Array
  hash: Uint8Array
  chain: Uint8Array
  /** The public key of the device that started. */
  mine: Uint8Array
}

export function startHandshake(me: DeviceSecret, toSealPub: string) {
  const secret = fromBase64(me.seal)
  const mine = rawPublic('x25519', secret)
  const theirs = key32(toSealPub)
  const ephemeral = randomBytes(KEY_BYTES)
  const e = rawPublic('x25519', ephemeral)

  const talk = begin(mine, theirs)
  talk.mixHash(e)
  talk.mixKey(agree(ephemeral, theirs))
  talk.mixKey(agree(secret, theirs))
  const body: HandshakeBody = { hs: 'start', e: toBase64(e), c: toBase64(talk.close()) }
  const state: StartedHandshake = { ephemeral, ...talk.state(), mine }
  return { state, start: body }
}

/** Throws on a start that isn’t one, or isn’t by the device with that sealing key. */
export function answerHandshake(me: DeviceSecret, fromSealPub: string, start: unknown) {
  if (!isRecord(start) || start.hs !== 'start') throw new Error('not a start')
  const secret = fromBase64(me.seal)
  const theirs = key32(fromSealPub)
  const theirEphemeral = key32(start.e)

  const talk = begin(theirs, rawPublic('x25519', secret))
  talk.mixHash(theirEphemeral)
  talk.mixKey(agree(secret, theirEphemeral))
  talk.mixKey(agree(secret, theirs))
  talk.check(start.c)

  const ephemeral = randomBytes(KEY_BYTES)
  const e = rawPublic('x25519', ephemeral)
  talk.mixHash(e)
  talk.mixKey(agree(ephemeral, theirEphemeral))
  talk.mixKey(agree(ephemeral, theirs))
  ephemeral.fill(0)
  const answer: HandshakeBody = { hs: 'answer', e: toBase64(e), c: toBase64(talk.close()) }
  const [rx, tx] = talk.split()
  return { session: sessionOf(talk.state().hash, tx, rx), answer }
}

/** Throws on a wrong answer. The right one may still come, so the state stays good. */
export function finishHandshake(
  me: DeviceSecret,
  state: StartedHandshake,
  answer: unknown,
): FrameSession {
  if (!isRecord(answer) || answer.hs !== 'answer') throw new Error('not an answer')
  const secret = fromBase64(me.seal)
  if (!timingSafeEqual(rawPublic('x25519', secret), state.mine)) {
    throw new Error('not this device’s start')
  }
  const theirEphemeral = key32(answer.e)

  const talk = symmetric(state.hash, state.chain)
  talk.mixHash(theirEphemeral)
  talk.mixKey(agree(state.ephemeral, theirEphemeral))
  talk.mixKey(agree(secret, theirEphemeral))
  talk.check(answer.c)
  state.ephemeral.fill(0)
  const [tx, rx] = talk.split()
  return sessionOf(talk.state().hash, tx, rx)
}

function sessionOf(hash: Uint8Array, tx: Uint8Array, rx: Uint8Array): FrameSession {
  return { id: toHex(hash.subarray(0, 16)), tx, rx, sent: 0, got: 0 }
}

function key32(text: unknown): Uint8Array {
  const key = typeof text === 'string' ? fromBase64(text) : EMPTY
  if (key.length !== KEY_BYTES) throw new Error('not a key')
  return key
}

function begin(initiator: Uint8Array, responder: Uint8Array) {
  const first = sha256(PROTOCOL)
  const talk = symmetric(first, first)
  for (const known of [PROLOGUE, initiator, responder]) talk.mixHash(known)
  return talk
}

/** Both sides’ running hash of all that was said, and the keys that follow from it. */
function symmetric(hash: Uint8Array, chain: Uint8Array) {
  let key: Uint8Array = EMPTY

  function mixHash(data: Uint8Array) {
    hash = sha256(hash, data)
  }

  function mixKey(input: Uint8Array) {
    ;[chain, key] = twoKeys(chain, input)
  }

  const tag = () => xchacha20poly1305(key, new Uint8Array(NONCE), hash).encrypt(EMPTY)

  return {
    mixHash,
    mixKey,
    /** The tag that closes a message of ours. */
    close() {
      const closing = tag()
      mixHash(closing)
      return closing
    },
    /** Throws unless the other side closed its message with the same keys. */
    check(text: unknown) {
      const closing = fromBase64(String(text))
      if (!timingSafeEqual(closing, tag())) throw new Error('another key')
      mixHash(closing)
    },
    split: () => twoKeys(chain, EMPTY),
    state: () => ({ hash, chain }),
  }
}

function twoKeys(chain: Uint8Array, input: Uint8Array): [Uint8Array, Uint8Array] {
  const both = new Uint8Array(hkdfSync('sha256', input, chain, '', 2 * KEY_BYTES))
  return [both.slice(0, KEY_BYTES), both.slice(KEY_BYTES)]
}

function sha256(...parts: Uint8Array[]): Uint8Array {
  const hash = createHash('sha256')
  for (const part of parts) hash.update(part)
  return hash.digest()
}
