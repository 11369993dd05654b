import { createHash } from 'node:crypto'
import type { WorkingFiles } from '#packages/workflow'

/**
 * What an approval stands for: SHA-256 over the files in the order of their character codes, each
 * as its path, a NUL, its text and a NUL. A NUL of the text’s own is doubled: else one file could
 * hold another, and become two that nobody approved.
 */
export function hashOf(files: WorkingFiles): string {
  const hash = createHash('sha256')
  for (const path of Object.keys(files).sort()) {
    hash.update(`${path}\0${files[path]?.replaceAll('\0', '\0\0')}\0`)
  }
  return hash.digest('hex')
}
