import { isRecord } from '#packages/contracts'
import type { SpaceFiles, SpacesHandle, TrashedSpace } from '../types.ts'
import { indexSpace, spaceIn } from './index-space.ts'
import type { Places } from './places.ts'
import type { spaceFolders } from './space-folders.ts'

/** Spaces that were deleted on their own: each folder as it was, beside what is to be known of it. */
export function spaceTrash(
  handle: SpacesHandle,
  { work, trash, trashed, dirToWrite }: Places,
  { freeDir, forget }: ReturnType<typeof spaceFolders>,
): Pick<SpaceFiles, 'toTrash' | 'fromTrash' | 'trashed'> {
  function read(folder: string): TrashedSpace | undefined {
    const record = trash.readJson(`${folder}/trash.json`)
    return isRecord(record) ? (record as unknown as TrashedSpace) : undefined
  }

  return {
    toTrash(id, record) {
      const dir = dirToWrite(id)
      trash.remove(trashed(id))
      // First, so that the folder is never in the trash without a way back.
      trash.writeJson(`${trashed(id)}/trash.json`, record)
      if (work.exists(dir)) work.moveOut(dir, trash.path(`${trashed(id)}/folder`))
      forget(id)
    },

    fromTrash(id, name) {
      const dir = freeDir(name)
      const folder = `${trashed(id)}/folder`
      if (trash.exists(folder)) {
        const record = read(trashed(id))
        trash.moveOut(folder, work.path(dir))
        // Without a record that can be read, nothing in the folder would be found.
        if (record && !spaceIn(handle, dir)) work.writeJson(`${dir}/space.json`, record.space)
      }
      indexSpace(handle, dir)
      trash.remove(trashed(id))
      return dir
    },

    trashed: {
      get: (id) => read(trashed(id)),
      list: () => trash.list('spaces').flatMap(({ name }) => read(`spaces/${name}`) ?? []),
      remove: (id) => trash.remove(trashed(id)),
      clear: () => trash.remove('spaces'),
    },
  }
}
