import type { Space, SpacesHandle, SpacesTable } from '../types.ts'
import type { Places } from './places.ts'

/** The spaces’ own rows and folders. A folder follows its space’s name. */
export function spaceFolders({ index }: SpacesHandle, places: Places) {
  const { work, trash } = places

  /** A name that no other space and no other folder has, whatever the case. */
  function freeDir(name: string, except?: string): string {
    const own = except && index.spaces.get(except)?.dir
    const folders = work.list().flatMap((entry) => (entry.dir ? entry.name : []))
    const dirs = index.spaces.all().map(({ dir }) => dir)
    const others = [...folders, ...dirs].filter((dir) => dir !== own)
    const inUse = new Set(others.map((dir) => dir.toLowerCase()))
    const base = places.folderNameOf(name)
    for (let count = 1; ; count++) {
      const dir = count === 1 ? base : `${base} ${count}`
      if (!inUse.has(dir.toLowerCase())) return dir
    }
  }

  function rename(from: string, to: string) {
    if (from.toLowerCase() !== to.toLowerCase()) return work.move(from, to)
    // Where case doesn’t count, the new name is there already.
    work.move(from, `${from}.renaming`)
    work.move(`${from}.renaming`, to)
  }

  /** Takes the space out of the index; its automations in the trash stay. */
  function forget(id: string) {
    index.spaces.batch(() => {
      for (const table of [index.space_sources, index.space_things, index.space_cards]) {
        table.run('delete from @t where space = ?', id)
      }
      index.space_automations.run('delete from @t where space = ? and trashed is null', id)
      index.spaces.del(id)
    })
  }

  const spaces: SpacesTable = {
    ...index.spaces,
    put({ dir: _, ...space }: Space & { dir?: string }) {
      const old = index.spaces.get(space.id)
      let dir = old && places.dirToWrite(space.id)
      if (!old || !dir || old.name !== space.name) {
        const free = freeDir(space.name, space.id)
        if (old && dir && dir !== free && work.exists(dir)) {
          rename(dir, free)
          // The folder is found by its row, also when the rest fails.
          index.spaces.put({ ...old, dir: free })
        }
        dir = free
      }
      work.writeJson(`${dir}/space.json`, space)
      return index.spaces.put({ ...space, dir })
    },
    del(id) {
      if (!index.spaces.get(id)) return
      work.remove(places.dirToWrite(id))
      forget(id)
    },
    clear() {
      for (const { name, dir } of work.list()) if (dir) work.remove(name)
      trash.remove('automations')
      index.spaces.batch(() => {
        for (const table of Object.values(index)) table.clear()
      })
    },
  }

  return { spaces, freeDir, forget }
}
