import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** A scratch home, which goes with this process: its engines have stopped by then. */
export function scratchHome(): string {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-'))
  process.once('exit', () => rmSync(folder, { recursive: true, force: true }))
  return join(folder, 'home')
}
