import { isRecord, TessaryError } from '#packages/contracts'
import { safeName } from '#packages/os'
import type { Files } from '#packages/store'
import type { AutomationRow, SpaceRow, SpacesHandle } from '../types.ts'

/** Longer names of folders are no use to people. */
const LONGEST_NAME = 80

/** A folder, by its key in a view of files. */
export interface Place {
  files: Files
  key: string
}

/** Where everything of a space lies. A folder is named by its space’s name, what is in it by ids. */
export function placesOf({ files, index }: SpacesHandle) {
  const work = files.work('Spaces')
  const trash = files.own('trash')

  /** Where it is now; undefined while it is away: moved by a sync program, or its drive unplugged. */
  function folderOf({ id, dir }: SpaceRow): string | undefined {
    if (work.exists(`${dir}/space.json`)) return dir
    // The person may have given the folder another name.
    const renamed = fullest(work.list().flatMap((each) => (holds(each.name, id) ? each.name : [])))
    const row = index.spaces.get(id)
    if (renamed !== undefined && row) index.spaces.put({ ...row, dir: renamed })
    return renamed
  }

  /** Of folders with one space’s id, the one that holds most is no copy or remainder. */
  function fullest(folders: string[]): string | undefined {
    if (folders.length < 2) return folders[0]
    const sizes = new Map(folders.map((folder) => [folder, work.walk(folder).length]))
    return folders.toSorted((one, other) => (sizes.get(other) ?? 0) - (sizes.get(one) ?? 0))[0]
  }

  /** For reads alone: while the folder is away, nothing is there. */
  function dirOf(space: string): string {
    const row = index.spaces.get(space)
    return row ? (folderOf(row) ?? row.dir) : safeName(space)
  }

  function isAway(space: string): boolean {
    const row = index.spaces.get(space)
    return row !== null && folderOf(row) === undefined
  }

  /**
   * Comes before every write to a space: a new folder in the place of one that is away would keep
   * that from coming back. Throws a 409.
   */
  function refuseAway(space: string): void {
    if (!isAway(space)) return
    throw new TessaryError(`${index.spaces.get(space)?.name}’s folder isn’t there now.`, {
      fix: 'Put it back where it was. If you deleted it, the space goes when The Tessary starts again.',
      status: 409,
    })
  }

  function dirToWrite(space: string): string {
    refuseAway(space)
    return dirOf(space)
  }

  function holds(folder: string, space: string) {
    const record = work.readJson(`${folder}/space.json`)
    return isRecord(record) && record.id === space
  }

  return {
    work,
    trash,
    dirOf,
    dirToWrite,
    isAway,
    refuseAway,
    fullest,
    folderNameOf: (name: string) => safeName(name, LONGEST_NAME),
    /** Of a space that was deleted: its folder and what is to be known of it. */
    trashed: (space: string) => `spaces/${safeName(space)}`,
    source: ({ space, id }: { space: string; id: string }) =>
      `${dirToWrite(space)}/sources/${safeName(id)}.json`,
    claim: ({ space, thing }: { space: string; thing: string }) =>
      `${dirToWrite(space)}/things/${safeName(encodeURIComponent(thing))}.json`,
    card: ({ space }: { space: string }) => `${dirToWrite(space)}/card.json`,
    automation({ id, space, name, trashed }: AutomationRow): Place {
      return trashed === undefined || trashed === null
        ? { files: work, key: `${dirOf(space)}/automations/${safeName(name)}` }
        : { files: trash, key: `automations/${safeName(id)}` }
    },
  }
}

export type Places = ReturnType<typeof placesOf>
