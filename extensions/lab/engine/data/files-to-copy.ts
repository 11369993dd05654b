import { lstat, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { isOldPile, reallyInside } from '../places/paths.ts'
import { whereTo } from '../snapshots/old-files.ts'
import { lab } from '../state/lab.ts'

/** What the engine may have at the top of a place. */
const OWN = ['.git', '.lab']

/**
 * The files that a fork copies, as paths from the place, and their bytes. Links count as files when they
 * lead into the Lab’s home.
 */
export async function filesToCopy(pile: string): Promise<{ files: string[]; bytes: number }> {
  const { root } = lab()
  // One of the old layout has its record among its files.
  const isOwn = isOldPile(pile)
    ? (path: string) => whereTo(path) !== 'place'
    : (path: string) => OWN.includes(path)
  const files: string[] = []
  let bytes = 0

  async function walk(folder: string) {
    const entries = await readdir(join(pile, folder), { withFileTypes: true }).catch(() => [])
    for (const entry of entries.sort((one, other) => (one.name < other.name ? -1 : 1))) {
      const path = folder ? `${folder}/${entry.name}` : entry.name
      if (entry.name === '.DS_Store' || isOwn(path)) continue
      if (entry.isDirectory()) await walk(path)
      else if (entry.isSymbolicLink()) {
        if (reallyInside(root, join(pile, path))) files.push(path)
      } else if (entry.isFile()) {
        const file = await lstat(join(pile, path)).catch(() => undefined)
        if (!file) continue
        files.push(path)
        bytes += file.size
      }
    }
  }

  await walk('')
  return { files, bytes }
}
