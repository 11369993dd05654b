import { createHash } from 'node:crypto'

/** The SHA-256 in small hexadecimal letters; a text counts as UTF-8. */
export function digest(content: string | Uint8Array): string {
  return createHash('sha256').update(content).digest('hex')
}
