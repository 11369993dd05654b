import { createHash } from 'node:crypto'
import { bytesOf, type WorkingFiles } from '#packages/workflow'

/**
 * What an approval stands for: SHA-256 over the files in the order of their character codes, each
 * as its path, a NUL, its bytes and a NUL. A NUL among the bytes is doubled: else one file could
 * hold another, and become two that nobody approved.
 */
export function hashOf(files: WorkingFiles): string {
  const hash = createHash('sha256')
  for (const path of Object.keys(files).sort()) {
    // In this encoding each letter is a byte.
    const file = bytesOf(files[path] ?? '').toString('latin1')
    hash.update(`${path}\0`)
    hash.update(`${file.replaceAll('\0', '\0\0')}\0`, 'latin1')
  }
  return hash.digest('hex')
}
