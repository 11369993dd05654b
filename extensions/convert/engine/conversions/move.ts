import { cp, rename, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { Ids } from '#packages/store'

/** Moves a file or folder onto a name that `freeName` keeps, also to another disk. */
export async function move(from: string, to: string): Promise<void> {
  try {
    await rename(from, to)
  } catch {
    await copyWhole(from, to)
    // The copy is there: what can’t be removed now goes with its folder.
    await rm(from, { recursive: true, force: true }).catch(() => {})
  }
}

/** Half a film never stands under its name. */
async function copyWhole(from: string, to: string) {
  const draft = join(dirname(to), `.part-${Ids.hex(4)}`)
  try {
    await cp(from, draft, { recursive: true, verbatimSymlinks: true, preserveTimestamps: true })
    await rename(draft, to)
  } finally {
    await rm(draft, { recursive: true, force: true }).catch(() => {})
  }
}
