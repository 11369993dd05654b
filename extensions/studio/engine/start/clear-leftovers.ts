import { readdir, rm, stat } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { studio } from '../state/studio.ts'

/**
 * Removes what a crash left half written in Studio’s cache: drafts, files that the window was sending,
 * and the folders of edits and clips. What came `before` (a file’s own time) is no work of this engine’s.
 */
export async function clearLeftovers(before = performance.timeOrigin) {
  const { dirs, e } = studio()
  if (e.store.memory) return
  const folders = Object.values(dirs).filter((folder) => dirname(folder) === dirs.cache)
  const entries = (await Promise.all(folders.map(entriesOf))).flat()
  const leftovers = entries.filter(
    (path) => basename(path).startsWith('part-') || dirname(path) === dirs.making,
  )
  for (const path of leftovers) {
    try {
      const { ctimeMs } = await stat(path)
      if (ctimeMs < before) await rm(path, { recursive: true, force: true })
    } catch (error) {
      e.log(`studio: ${path} couldn’t be cleared`, error)
    }
  }
}

async function entriesOf(folder: string): Promise<string[]> {
  const names = await readdir(folder).catch(() => [])
  return names.map((name) => join(folder, name))
}
