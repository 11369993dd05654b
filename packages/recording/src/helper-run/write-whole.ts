import { existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'

/**
 * Whoever reads the file sees the old one or the new one. The draft lies in `drafts`, above it; once
 * that was taken away, nothing is written and it throws.
 */
export function writeWhole(file: string, content: string | Uint8Array, drafts: string): void {
  if (existsSync(drafts)) mkdirSync(dirname(file), { recursive: true })
  const draft = `${drafts}/draft-${process.pid}`
  writeFileSync(draft, content)
  renameSync(draft, file)
}
