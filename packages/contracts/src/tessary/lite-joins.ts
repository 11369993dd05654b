import { createHmac } from 'node:crypto'
import { isRecord } from '../is-record.ts'
import { present } from '../present.ts'
import type { ChainDevice } from './chain.ts'
import type { DeviceForm, DeviceSystem } from './device-forms.ts'
import { type DeviceSecret, publicOf, sign, verify } from './device-keys.ts'
import { listBytes, toBase64Url, utf8 } from './encodings.ts'
import { checkFrame, type Frame, isFrame } from './frames.ts'
import { isHandle } from './handles.ts'
import { webAddress } from './links.ts'
import { pairHash } from './proofs.ts'
import { openFrame, signedFrame } from './sealing.ts'

/*
 * How a computer joins a handle that a phone began: it asks the phone, which signs it onto the
 * list. A link that the phone shows saves the person from comparing pictures.
 */

/** Why an ask or its answer isn’t taken. */
export const LITE_JOIN_SAYS = {
  notJoin: 'not a join frame',
  noKeys: 'an ask without its keys',
  keys: 'keys that aren’t its id',
  notMine: 'not for this device',
  list: 'this device’s list doesn’t hold together',
  notLite: 'this device isn’t a lite root',
  handle: 'an ask for another handle',
  onList: 'that Mac is on the list already',
  seal: 'it doesn’t open',
  shape: 'not an ask',
  proof: 'the proof doesn’t hold',
  work: 'no proof of this phone’s work link',
  notRoot: 'not from the lite root',
  answer: 'not an answer',
  other: 'an answer to another ask',
} as const

export interface WorkLink {
  origin: string
  handle: string
  secret: string
}

/** The link that a phone shows for a computer to paste. */
export function readWorkLink(text: string): WorkLink | undefined {
  const url = webAddress(text.trim())
  const handle = /^\/w\/([^/]+)\/?$/.exec(url?.pathname ?? '')?.[1]
  const secret = url?.hash.slice(1) ?? ''
  if (!url || !isHandle(handle) || !/^[A-Za-z0-9_-]{22,}$/.test(secret)) return undefined
  return { origin: url.origin, handle, secret }
}

/** A device’s name as one line. A long one is refused, not cut. */
export function nameLine(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined
  const line = value.replace(/\s+/g, ' ').trim()
  return line && line.length <= 64 ? line : undefined
}

/** Who joins whom: the handle, and the ids of the phone and of the computer that asks. */
export interface LiteJoin {
  handle: string
  root: string
  mac: string
}

export function liteJoinBytes({ handle, root, mac }: LiteJoin): Uint8Array<ArrayBuffer> {
  return listBytes(['tessary.join.v1', 'lite-mac', handle, root, mac])
}

export function liteJoinProof(secret: DeviceSecret, join: LiteJoin): string {
  return sign(secret, liteJoinBytes(join))
}

export function workBytes({ handle, root, mac }: LiteJoin): Uint8Array<ArrayBuffer> {
  return listBytes(['tessary.join.v1', 'lite-work', handle, root, mac])
}

/** Shows that the computer was given the phone’s link. */
export function workProof(workSecret: string, join: LiteJoin): string {
  const mac = createHmac('sha256', utf8(workSecret)).update(workBytes(join)).digest()
  return toBase64Url(mac)
}

export interface JoinAsk {
  /** A fresh nonce, which the answer names. */
  id: string
  handle: string
  root: ChainDevice
  /** What the computer is called, and what it is. */
  name: string
  form: DeviceForm
  system?: DeviceSystem
  /** The secret of the phone’s link, when one was pasted. */
  work?: string
  /** The frame’s number, and the wall clock in milliseconds. */
  n: number
  now: number
}

/** The frame by which this computer asks a phone to put it on its list. */
export function makeJoinAsk(secret: DeviceSecret, ask: JoinAsk): Frame {
  const { id, handle, root, name, form, system, work, n, now } = ask
  const me = publicOf(secret)
  const join = { handle, root: root.id, mac: me.id }
  return signedFrame(secret, {
    from: me.id,
    to: root.id,
    n,
    now,
    kind: 'join',
    toSealPub: root.sealPub,
    // The phone has never heard of this computer.
    handle,
    keys: me,
    plainBody: present({
      said: 'ask',
      id,
      handle,
      root: root.id,
      name,
      form,
      system,
      proof: liteJoinProof(secret, join),
      work: work ? { hash: pairHash(work), proof: workProof(work, join) } : undefined,
    }),
  })
}

export interface JoinAnswerCheck {
  secret: DeviceSecret
  root: ChainDevice
  /** The ask’s. */
  id: string
  now: number
  lastN: (from: string) => number
}

export type JoinAnswer =
  { said: 'joined'; name?: string } | { said: 'refused' } | { said?: undefined; why: string }

export function readJoinAnswer(frame: unknown, check: JoinAnswerCheck): JoinAnswer {
  const { secret, root, id, now, lastN } = check
  if (!isFrame(frame) || frame.kind !== 'join') return { why: LITE_JOIN_SAYS.notJoin }
  if (frame.from !== root.id) return { why: LITE_JOIN_SAYS.notRoot }
  if (frame.to !== publicOf(secret).id) return { why: LITE_JOIN_SAYS.notMine }
  const checked = checkFrame(frame, { trusted: [root], lastN, now, verify })
  if (!checked.ok) return { why: checked.why }

  let body: unknown
  try {
    body = openFrame(secret, frame, root)
  } catch {
    return { why: LITE_JOIN_SAYS.seal }
  }
  if (!isRecord(body) || (body.said !== 'joined' && body.said !== 'refused')) {
    return { why: LITE_JOIN_SAYS.answer }
  }
  if (body.id !== id) return { why: LITE_JOIN_SAYS.other }
  if (body.said === 'refused') return { said: 'refused' }
  return present({ said: 'joined' as const, name: nameLine(body.name) })
}
