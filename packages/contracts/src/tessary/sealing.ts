import { hkdfSync, randomBytes } from 'node:crypto'
import { xchacha20poly1305 } from '@noble/ciphers/chacha.js'
import { present } from '../present.ts'
import { type DevicePublic, type DeviceSecret, sign } from './device-keys.ts'
import { fromBase64, fromUtf8, toBase64, utf8 } from './encodings.ts'
import { type Frame, type FrameHead, type FrameKind, frameBytes, frameHead } from './frames.ts'
import { agree, rawPublic } from './raw-keys.ts'

/** Bytes of the nonce before a sealed body. */
export const NONCE = 24
const TAG = 16

/**
 * The key of what one device seals to another, from raw keys. The way back has another key, so
 * that nothing can be handed back to its sender as if the other had written it.
 */
export function sealKey(
  mySeal: Uint8Array,
  theirSealPub: Uint8Array,
  senderPub: Uint8Array,
  receiverPub: Uint8Array,
): Uint8Array {
  const info = Buffer.concat([utf8('tessary.seal.v1'), senderPub, receiverPub])
  return new Uint8Array(hkdfSync('sha256', agree(mySeal, theirSealPub), '', info, 32))
}

/** Seals a JSON value to a device. It opens only together with the same bound bytes. */
export function seal(
  toSealPub: string,
  from: DeviceSecret,
  plain: unknown,
  bound: Uint8Array,
): string {
  const mine = fromBase64(from.seal)
  const receiver = fromBase64(toSealPub)
  const key = sealKey(mine, receiver, rawPublic('x25519', mine), receiver)
  const nonce = randomBytes(NONCE)
  const sealed = xchacha20poly1305(key, nonce, bound).encrypt(jsonBytes(plain))
  return toBase64(Buffer.concat([nonce, sealed]))
}

/** Throws when another device sealed it, or sealed it to another, or anything was changed. */
export function open(
  me: DeviceSecret,
  fromSealPub: string,
  sealed: string,
  bound: Uint8Array,
): unknown {
  const bytes = fromBase64(sealed)
  if (bytes.length < NONCE + TAG) throw new Error('sealed body too short')
  const mine = fromBase64(me.seal)
  const sender = fromBase64(fromSealPub)
  const key = sealKey(mine, sender, sender, rawPublic('x25519', mine))
  const cipher = xchacha20poly1305(key, bytes.subarray(0, NONCE), bound)
  return fromJsonBytes(cipher.decrypt(bytes.subarray(NONCE)))
}

/** What is sealed of a value. Throws on one that JSON can’t write. */
export function jsonBytes(value: unknown): Uint8Array {
  const text = JSON.stringify(value) as string | undefined
  if (text === undefined) throw new Error('nothing to seal')
  return utf8(text)
}

export function fromJsonBytes(bytes: Uint8Array): unknown {
  return JSON.parse(fromUtf8(bytes))
}

export interface FrameOptions {
  /** Device ids. */
  from: string
  to: string
  n: number
  /** The wall clock, in milliseconds. */
  now: number
  kind: FrameKind
  plainBody: unknown
  head?: string
}

export interface StaticFrameOptions extends FrameOptions {
  toSealPub: string
  handle?: string
  keys?: { signPub: string; sealPub: string }
}

/** A frame sealed with the devices’ own keys: it needs no session. */
export function signedFrame(secret: DeviceSecret, options: StaticFrameOptions): Frame {
  const { handle, keys, plainBody, toSealPub } = options
  const head: FrameHead = present({
    ...newHead(options),
    handle: handle || undefined,
    keys: keys && { signPub: keys.signPub, sealPub: keys.sealPub },
  })
  return signFrame(secret, head, seal(toSealPub, secret, plainBody, frameHead(head)))
}

export function newHead({ from, to, n, now, kind, head }: FrameOptions): FrameHead {
  return present({ v: 1 as const, from, to, n, at: now, kind, head: head || undefined })
}

export function signFrame(secret: DeviceSecret, head: FrameHead, body: string): Frame {
  const unsigned = { ...head, body }
  return { ...unsigned, sig: sign(secret, frameBytes(unsigned)) }
}

/** The body of a frame that needed no session. Throws when it doesn’t open. */
export function openFrame(
  secret: DeviceSecret,
  frame: Frame,
  sender: Pick<DevicePublic, 'sealPub'>,
): unknown {
  return open(secret, sender.sealPub, frame.body, frameHead(frame))
}
