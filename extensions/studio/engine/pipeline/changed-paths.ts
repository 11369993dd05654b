import { opendir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { kindOfFile } from '#packages/media'
import { factsOf, isOtherFile } from '../library/file-facts.ts'
import { library } from '../library/library.ts'
import { relOf } from '../state/paths.ts'
import { studio } from '../state/studio.ts'
import type { LibraryItem } from '../types/item.ts'

/**
 * Paths, as records hold them, where a file and its record may differ: the files given, and those in
 * the folders given. All are absolute.
 */
export async function changedPaths(places: string[]): Promise<string[]> {
  const paths = places.filter((place) => kindOfFile(place)).map(relOf)
  const folders = places.filter((place) => !kindOfFile(place))
  if (folders.length === 0) return paths

  const unseen = itemsIn(folders)
  for (const folder of folders) {
    for await (const file of mediaIn(folder)) {
      const path = relOf(file)
      const item = unseen.get(path)
      unseen.delete(path)
      if (!item || item.state === 'missing' || (await isOther(item, file))) paths.push(path)
    }
  }
  const gone = [...unseen.values()].filter(({ state }) => !state)
  return [...paths, ...gone.map(({ path }) => path)]
}

/** By their paths. */
function itemsIn(folders: string[]): Map<string, LibraryItem> {
  const starts = folders.map((folder) => `${relOf(folder)}/`)
  return new Map(
    library()
      .list()
      .filter(
        ({ state, path }) => state !== 'trash' && starts.some((start) => path.startsWith(start)),
      )
      .map((item) => [item.path, item]),
  )
}

/** Hidden files and folders are left out, links too. A folder that can’t be read gives nothing. */
async function* mediaIn(folder: string): AsyncGenerator<string> {
  const { closed } = studio()
  const folders: string[] = []
  try {
    for await (const entry of await opendir(folder, { bufferSize: 256 })) {
      if (closed.aborted) return
      if (entry.name.startsWith('.')) continue
      const path = join(folder, entry.name)
      if (entry.isDirectory()) folders.push(path)
      else if (entry.isFile() && kindOfFile(entry.name)) yield path
    }
  } catch {
    return
  }
  for (const below of folders) yield* mediaIn(below)
}

async function isOther(item: LibraryItem, file: string): Promise<boolean> {
  const stats = await stat(file).catch(() => undefined)
  return !stats || isOtherFile(item, factsOf(stats))
}
