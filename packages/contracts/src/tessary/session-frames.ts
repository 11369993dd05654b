import { xchacha20poly1305 } from '@noble/ciphers/chacha.js'
import type { DeviceSecret } from './device-keys.ts'
import { fromBase64, toBase64 } from './encodings.ts'
import { type Frame, type FrameKind, frameHead } from './frames.ts'
import type { FrameSession } from './handshake.ts'
import {
  type FrameOptions,
  fromJsonBytes,
  jsonBytes,
  NONCE,
  newHead,
  signFrame,
} from './sealing.ts'

/** The kinds that must arrive without a session. All others travel only under one. */
export const STATIC_KINDS: readonly FrameKind[] = ['handshake', 'link', 'knock', 'join', 'ended']

export function isStaticKind(kind: FrameKind): boolean {
  return STATIC_KINDS.includes(kind)
}

/** The session’s id, a dot, and what was sealed under it. */
export const SESSION_BODY = /^([0-9a-f]{32})\.([A-Za-z0-9+/]+={0,2})$/

/** The id of the session that a frame was sealed under. */
export function sessionIdOf(frame: Pick<Frame, 'body'>): string | undefined {
  return SESSION_BODY.exec(frame.body)?.[1]
}

/**
 * A frame under a session. Its number is the nonce, and a nonce that is used twice gives both
 * frames away: throws on a number that isn’t above all sent before.
 */
export function sessionFrame(
  secret: DeviceSecret,
  session: FrameSession,
  options: FrameOptions,
): Frame {
  const { n, plainBody } = options
  if (n <= session.sent) throw new Error('a number already used under this session')
  const head = newHead(options)
  const cipher = xchacha20poly1305(session.tx, nonceOf(n), frameHead(head))
  const sealed = cipher.encrypt(jsonBytes(plainBody))
  session.sent = n
  return signFrame(secret, head, `${session.id}.${toBase64(sealed)}`)
}

/** The body of a frame under this session. Throws when it doesn’t open, or did before. */
export function openSessionFrame(
  session: FrameSession,
  frame: Frame,
  { replay = true }: { replay?: boolean } = {},
): unknown {
  const [, id, sealed = ''] = SESSION_BODY.exec(frame.body) ?? []
  if (id !== session.id) throw new Error('not this session')
  if (replay && frame.n <= session.got) throw new Error('replay')
  const cipher = xchacha20poly1305(session.rx, nonceOf(frame.n), frameHead(frame))
  const plain = cipher.decrypt(fromBase64(sealed))
  if (replay) session.got = frame.n
  return fromJsonBytes(plain)
}

function nonceOf(n: number): Uint8Array {
  if (!Number.isSafeInteger(n) || n < 1) throw new Error('not a frame number')
  const nonce = new Uint8Array(NONCE)
  new DataView(nonce.buffer).setBigUint64(16, BigInt(n))
  return nonce
}
