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
  const dirOf = (space: string) => index.spaces.get(space)?.dir ?? safeName(space)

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
