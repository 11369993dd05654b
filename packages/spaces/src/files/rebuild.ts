import { isRecord } from '#packages/contracts'
import { Clock } from '#packages/store'
import type { SpacesHandle } from '../types.ts'
import { indexAutomation, indexSpace, spaceIn } from './index-space.ts'
import { placesOf } from './places.ts'

/** Fills the emptied index from the folders. */
export function rebuild(handle: SpacesHandle): void {
  const { work, trash, folderNameOf, fullest } = placesOf(handle)

  /** A copy of a space’s folder has a name of its own. */
  function isCopy(folder: string) {
    const space = spaceIn(handle, folder)
    return space !== undefined && folderNameOf(space.name) !== folder
  }
  const folders = work.list().flatMap(({ name, dir }) => (dir ? name : []))
  const copies = new Set(folders.filter(isCopy))
  const originals = folders.filter((folder) => !copies.has(folder))
  const bySpace = Map.groupBy([...originals, ...copies], (folder) => spaceIn(handle, folder)?.id)
  for (const [id, same] of bySpace) {
    const folder = id === undefined ? undefined : fullest(same)
    if (folder) indexSpace(handle, folder)
  }

  for (const { name } of trash.list('automations')) {
    const record = trash.readJson(`automations/${name}/automation.json`)
    const trashed = isRecord(record) && record.trashed
    indexAutomation(handle, record, {
      trashed: typeof trashed === 'number' ? trashed : Clock.now(),
    })
  }
}

/**
 * Takes in the spaces’ folders that somebody put there while the home was open: as the store closes,
 * it counts them as known.
 */
export function indexNew(handle: SpacesHandle): void {
  const { spaces } = handle.index
  const indexed = new Set(spaces.all().map(({ dir }) => dir))
  for (const { name, dir } of placesOf(handle).work.list()) {
    if (!dir || indexed.has(name)) continue
    try {
      spaces.batch(() => indexSpace(handle, name))
    } catch {
      // It stays as it is; the engine must start all the same.
    }
  }
}
