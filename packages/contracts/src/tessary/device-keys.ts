import { createHash, randomBytes } from 'node:crypto'
import { fromBase64, toBase64, utf8 } from './encodings.ts'
import { KEY_BYTES, rawPublic, signRaw, verifyRaw } from './raw-keys.ts'

/** A device as others know it: its id is made of its two public keys. */
export interface DevicePublic {
  /** 32 hex digits. */
  id: string
  signPub: string
  sealPub: string
}

/** A device’s two secret keys in base64. They stay in the keychain, and are never sent. */
export interface DeviceSecret {
  sign: string
  seal: string
}

export function makeDeviceKey(): { public: DevicePublic; secret: DeviceSecret } {
  const secret = {
    sign: toBase64(randomBytes(KEY_BYTES)),
    seal: toBase64(randomBytes(KEY_BYTES)),
  }
  return { public: publicOf(secret), secret }
}

/** Throws on a secret that doesn’t decode. */
export function publicOf(secret: DeviceSecret): DevicePublic {
  const signPub = toBase64(rawPublic('ed25519', fromBase64(secret.sign)))
  const sealPub = toBase64(rawPublic('x25519', fromBase64(secret.seal)))
  return { id: deviceIdOf(signPub, sealPub), signPub, sealPub }
}

/** Throws on keys that aren’t base64. */
export function deviceIdOf(signPub: string, sealPub: string): string {
  return createHash('sha256')
    .update(utf8('tessary.device.v1'))
    .update(fromBase64(signPub))
    .update(fromBase64(sealPub))
    .digest('hex')
    .slice(0, 32)
}

/** Whether the keys are keys, and the id is theirs. */
export function isDevicePublic(device: DevicePublic): boolean {
  try {
    const { id, signPub, sealPub } = device
    const whole = [signPub, sealPub].every((key) => fromBase64(key).length === KEY_BYTES)
    return whole && id === deviceIdOf(signPub, sealPub)
  } catch {
    return false
  }
}

export function sign(secret: DeviceSecret, bytes: Uint8Array): string {
  return toBase64(signRaw(fromBase64(secret.sign), bytes))
}

/**
 * False for a key or a signature that doesn’t decode, too. Records are known by a hash that covers
 * their signature: whoever carries one could give it another hash by writing that in another way.
 */
export function verify(signPub: string, bytes: Uint8Array, sig: string): boolean {
  try {
    const raw = fromBase64(sig)
    return toBase64(raw) === sig && verifyRaw(fromBase64(signPub), bytes, raw)
  } catch {
    return false
  }
}
