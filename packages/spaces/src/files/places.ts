import { isRecord } from '#packages/contracts'
import { safeName } from '#packages/os'
import type { Files } from '#packages/store'
import type { AutomationRow, SpacesHandle } from '../types.ts'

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

  function dirOf(space: string): string {
    const row = index.spaces.get(space)
    if (!row) return safeName(space)
    if (work.exists(`${row.dir}/space.json`)) return row.dir
    // The person may have given the folder another name. A new one in its place would hide it.
    const renamed = work.list().find(({ name, dir }) => dir && holds(name, space))
    if (renamed) index.spaces.put({ ...row, dir: renamed.name })
    return renamed?.name ?? row.dir
  }

  function holds(folder: string, space: string) {
    const record = work.readJson(`${folder}/space.json`)
    return isRecord(record) && record.id === space
  }

  return {
    work,
    trash,
    dirOf,
    folderNameOf: (name: string) => safeName(name, LONGEST_NAME),
    /** Of a space that was deleted: its folder and what is to be known of it. */
    trashed: (space: string) => `spaces/${safeName(space)}`,
    source: ({ space, id }: { space: string; id: string }) =>
      `${dirOf(space)}/sources/${safeName(id)}.json`,
    claim: ({ space, thing }: { space: string; thing: string }) =>
      `${dirOf(space)}/things/${safeName(encodeURIComponent(thing))}.json`,
    card: ({ space }: { space: string }) => `${dirOf(space)}/card.json`,
    automation({ id, space, name, trashed }: AutomationRow): Place {
      return trashed === undefined || trashed === null
        ? { files: work, key: `${dirOf(space)}/automations/${safeName(name)}` }
        : { files: trash, key: `automations/${safeName(id)}` }
    },
  }
}

export type Places = ReturnType<typeof placesOf>
