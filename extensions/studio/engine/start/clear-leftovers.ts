import { readdir, rm, stat } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { studio } from '../state/studio.ts'

/** How the folders begin that media work has in the home’s `temp`, where those of runs lie too. */
const SCRATCH = /^(grey|montage|pictures|steady)-/

/**
 * Removes what a crash left half written: in Studio’s cache drafts, files that the window was sending,
 * and the folders of edits and clips; in the home’s `temp` the scratch of media work. What came `before` (a file’s own time) is no work of this engine’s.
 */
export async function clearLeftovers(before = performance.timeOrigin) {
  const { dirs, e } = studio()
  if (e.store.memory) return
  const folders = Object.values(dirs).filter((folder) => dirname(folder) === dirs.cache)
  const leftovers = await Promise.all([
    ...folders.map((folder) => entriesOf(folder, /^part-/)),
    entriesOf(dirs.making),
    entriesOf(e.store.paths.temp, SCRATCH),
  ])
  for (const path of leftovers.flat()) {
    try {
      // One that is gone by now was this engine’s.
      const changedAt = (await stat(path).catch(() => undefined))?.ctimeMs ?? before
      if (changedAt < before) await rm(path, { recursive: true, force: true })
    } catch (error) {
      e.log(`studio: ${path} couldn’t be cleared`, error)
    }
  }
}

async function entriesOf(folder: string, names = /^/): Promise<string[]> {
  const entries = await readdir(folder).catch(() => [])
  return entries.filter((name) => names.test(name)).map((name) => join(folder, name))
}
