import { createCipheriv, createDecipheriv, createHash, randomBytes } from 'node:crypto'
import type { SafeStorage } from '../../app/platform/types.ts'

const CIPHER = 'aes-256-gcm'
const IV_BYTES = 12
const TAG_BYTES = 16

/** Seals as the system’s keyring does for an account: another account’s can’t open it. */
export function keyring(account = 'me'): SafeStorage {
  const key = createHash('sha256').update(account).digest()
  return {
    canSeal: async () => true,
    backend: () => 'gnome_libsecret',
    async seal(text) {
      const iv = randomBytes(IV_BYTES)
      const cipher = createCipheriv(CIPHER, key, iv)
      const data = Buffer.concat([cipher.update(text), cipher.final()])
      return Buffer.concat([iv, cipher.getAuthTag(), data]).toString('base64')
    },
    async open(sealed) {
      const bytes = Buffer.from(sealed, 'base64')
      const start = IV_BYTES + TAG_BYTES
      const cipher = createDecipheriv(CIPHER, key, bytes.subarray(0, IV_BYTES))
      cipher.setAuthTag(bytes.subarray(IV_BYTES, start))
      return Buffer.concat([cipher.update(bytes.subarray(start)), cipher.final()]).toString()
    },
  }
}
