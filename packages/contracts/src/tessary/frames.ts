import { isRecord } from '../is-record.ts'
import { listBytes } from './encodings.ts'
import { isHandle } from './handles.ts'
import { isHash } from './is-hash.ts'
import { FRAME_WINDOW_MS } from './limits.ts'

export const FRAME_KINDS = [
  'hello',
  'request',
  'response',
  'event',
  'handshake',
  'link',
  'knock',
  'friend',
  'message',
  'receipt',
  'group',
  'backup',
  'join',
  'ended',
] as const
export type FrameKind = (typeof FRAME_KINDS)[number]

/** What stands open in a frame. Its sealed body is bound to it, so none of it can be changed. */
export interface FrameHead {
  v: 1
  /** Device ids. */
  from: string
  to: string
  /** Rises with every frame to the same device. */
  n: number
  /** The sender’s wall clock, in milliseconds. */
  at: number
  kind: FrameKind
  /** The hash of the newest link of the sender’s device list. */
  head?: string
  /** The sender’s handle, for someone who may not know it. */
  handle?: string
  /** The sender’s public keys, for someone who doesn’t know them yet. */
  keys?: { signPub: string; sealPub: string }
}

/** What one device says to another. The relay carries it and can’t read its body. */
export interface Frame extends FrameHead {
  body: string
  /** Of `frameBytes`, by the sender. */
  sig: string
}

export function isFrame(value: unknown): value is Frame {
  return (
    isRecord(value) &&
    value.v === 1 &&
    [value.from, value.to, value.body, value.sig].every((text) => typeof text === 'string') &&
    Number.isSafeInteger(value.n) &&
    Number(value.n) >= 0 &&
    Number.isSafeInteger(value.at) &&
    FRAME_KINDS.includes(value.kind as FrameKind) &&
    (value.head === undefined || isHash(value.head)) &&
    (value.handle === undefined || isHandle(value.handle)) &&
    (value.keys === undefined || isKeys(value.keys))
  )
}

/** Exactly the two keys: a third member would travel unsigned. */
export function isKeys(value: unknown): value is NonNullable<Frame['keys']> {
  return (
    isRecord(value) &&
    Object.keys(value).length === 2 &&
    typeof value.signPub === 'string' &&
    typeof value.sealPub === 'string'
  )
}

/** What a frame’s signature covers. */
export function frameBytes(frame: Omit<Frame, 'sig'>): Uint8Array<ArrayBuffer> {
  const { v, from, to, n, at, kind, body } = frame
  return listBytes(['tessary.frame.v1', v, from, to, n, at, kind, body, ...tail(frame)])
}

/** What a frame’s sealed body is bound to. */
export function frameHead(frame: FrameHead): Uint8Array<ArrayBuffer> {
  const { v, from, to, n, at, kind } = frame
  return listBytes(['tessary.frame-head.v1', v, from, to, n, at, kind, ...tail(frame)])
}

function tail({ head, handle, keys }: FrameHead): unknown[] {
  return [
    ...(head === undefined ? [] : [head]),
    ...(handle === undefined ? [] : [['handle', handle]]),
    ...(keys === undefined ? [] : [['keys', keys.signPub, keys.sealPub]]),
  ]
}

export interface FrameCheck {
  /** The devices from which the frame may come. */
  trusted: readonly { id: string; signPub: string }[]
  /** The last number taken from a device, 0 when none was. */
  lastN: (from: string) => number
  /** This device’s wall clock, in milliseconds. */
  now: number
  verify: (signPub: string, bytes: Uint8Array, sig: string) => boolean
}

export type FrameChecked =
  { ok: true } | { ok: false; why: 'untrusted' | 'signature' | 'replay' | 'stale' }

/**
 * Whether a frame may be opened. Whoever takes it has still to see that it is addressed to
 * this device and to record its number, or it passes a second time.
 */
export function checkFrame(frame: unknown, options: FrameCheck): FrameChecked {
  const { trusted, lastN, now, verify } = options
  const sender = isRecord(frame) ? trusted.find(({ id }) => id === frame.from) : undefined
  if (!sender) return { ok: false, why: 'untrusted' }
  if (!isFrame(frame) || !holds(frame)) return { ok: false, why: 'signature' }
  if (frame.n <= lastN(frame.from)) return { ok: false, why: 'replay' }
  if (Math.abs(now - frame.at) > FRAME_WINDOW_MS) return { ok: false, why: 'stale' }
  return { ok: true }

  function holds(signed: Frame): boolean {
    try {
      return verify(sender?.signPub ?? '', frameBytes(signed), signed.sig)
    } catch {
      return false
    }
  }
}
