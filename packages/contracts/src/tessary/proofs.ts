import { createHash, createHmac, randomBytes, randomInt, timingSafeEqual } from 'node:crypto'
import { type DeviceSecret, sign, verify } from './device-keys.ts'
import { listBytes, toBase64Url, utf8 } from './encodings.ts'

/** The secret of a pairing, an invite or a profile link: 22 characters. */
export function makePairSecret(): string {
  return toBase64Url(randomBytes(16))
}

/** What makes a chat message, an owed answer or an ask the only one of its kind. */
export function makeMessageNonce(): string {
  return toBase64Url(randomBytes(16))
}

/** The name under which others may know a secret: the hash of its text. */
export function pairHash(secret: string): string {
  return createHash('sha256').update(utf8(secret)).digest('hex')
}

/** What a person types into a phone to pair it. */
export function makePairDigits(): string {
  return String(randomInt(1_000_000)).padStart(6, '0')
}

export interface JoinProofFields {
  purpose: 'device' | 'computer'
  handle: string
  /** The id of the computer that holds the join. */
  mac: string
  /** The id of the device that joins. */
  device: string
  secret: string
}

export function joinBytes(fields: JoinProofFields): Uint8Array<ArrayBuffer> {
  const { purpose, handle, mac, device, secret } = fields
  return listBytes(['tessary.join.v1', purpose, handle, mac, device, secret])
}

/** The joining device shows that it has the secret and its own key. */
export function joinProof(secret: DeviceSecret, fields: JoinProofFields): string {
  return sign(secret, joinBytes(fields))
}

export function checkJoinProof(signPub: string, fields: JoinProofFields, proof: unknown): boolean {
  return typeof proof === 'string' && verify(signPub, joinBytes(fields), proof)
}

/** Who made an invite and who opened it, each with the first device of their list. */
export interface FriendProofFields {
  maker: string
  makerRoot: string
  opener: string
  openerRoot: string
}

export function friendBytes(fields: FriendProofFields): Uint8Array<ArrayBuffer> {
  const { maker, makerRoot, opener, openerRoot } = fields
  return listBytes(['tessary.friend.v1', 'friend', maker, makerRoot, opener, openerRoot])
}

/** Whoever opens an invite shows that they have its secret. */
export function friendProof(secret: string, fields: FriendProofFields): string {
  return createHmac('sha256', utf8(secret)).update(friendBytes(fields)).digest('base64')
}

export function checkFriendProof(
  secret: string,
  fields: FriendProofFields,
  proof: unknown,
): boolean {
  if (typeof proof !== 'string') return false
  const [given, expected] = [utf8(proof), utf8(friendProof(secret, fields))]
  return given.length === expected.length && timingSafeEqual(given, expected)
}
