import {
  createPrivateKey,
  createPublicKey,
  diffieHellman,
  type KeyObject,
  sign as signBytes,
  verify as verifyBytes,
} from 'node:crypto'

/*
 * Linked devices carry the 32 bytes of a key alone, as the web’s own cryptography does. Node
 * takes keys wrapped: https://www.rfc-editor.org/rfc/rfc8410 has these bytes before the raw ones.
 */
const WRAPPED = {
  ed25519: { secret: '302e020100300506032b657004220420', public: '302a300506032b6570032100' },
  x25519: { secret: '302e020100300506032b656e04220420', public: '302a300506032b656e032100' },
} as const
type Curve = keyof typeof WRAPPED

export const KEY_BYTES = 32

/** The raw public key of a raw secret one. Throws on bytes of another length. */
export function rawPublic(curve: Curve, secret: Uint8Array): Uint8Array {
  const der = createPublicKey(secretKey(curve, secret)).export({ format: 'der', type: 'spki' })
  return der.subarray(-KEY_BYTES)
}

/** What both sides get of their own secret and the other’s public X25519 key. */
export function agree(secret: Uint8Array, theirPublic: Uint8Array): Uint8Array {
  return diffieHellman({
    privateKey: secretKey('x25519', secret),
    publicKey: publicKey('x25519', theirPublic),
  })
}

export function signRaw(secret: Uint8Array, bytes: Uint8Array): Uint8Array {
  return signBytes(null, bytes, secretKey('ed25519', secret))
}

export function verifyRaw(signPublic: Uint8Array, bytes: Uint8Array, sig: Uint8Array): boolean {
  return verifyBytes(null, bytes, publicKey('ed25519', signPublic), sig)
}

function secretKey(curve: Curve, raw: Uint8Array): KeyObject {
  return createPrivateKey({ key: wrap(WRAPPED[curve].secret, raw), format: 'der', type: 'pkcs8' })
}

function publicKey(curve: Curve, raw: Uint8Array): KeyObject {
  return createPublicKey({ key: wrap(WRAPPED[curve].public, raw), format: 'der', type: 'spki' })
}

function wrap(before: string, raw: Uint8Array): Buffer {
  // Bytes after the 32nd would be passed over in silence.
  if (raw.length !== KEY_BYTES) throw new Error('not a key')
  return Buffer.concat([Buffer.from(before, 'hex'), raw])
}
