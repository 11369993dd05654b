import { readdir, rm, rmdir } from 'node:fs/promises'
import { join } from 'node:path'

/** What the Mac’s Finder leaves in each folder that was opened. */
const FINDER = '.DS_Store'

/** Removes the empty folders below a folder, which itself stays. */
export async function removeEmptyFolders(folder: string) {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
  for (const entry of entries) {
    if (!entry.isDirectory()) continue
    const below = join(folder, entry.name)
    await removeEmptyFolders(below)
    const names = await readdir(below).catch(() => [''])
    if (names.some((name) => name !== FINDER)) continue
    await rm(join(below, FINDER), { force: true })
    // Something may have come into it meanwhile.
    await rmdir(below).catch(() => {})
  }
}
