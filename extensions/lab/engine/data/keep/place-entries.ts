import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { recordOf } from '../../places/records.ts'

const MOST = 5000
/** Folders that an entry may lie in. */
const MOST_DEEP = 4
const PASSED_OVER = ['node_modules', '__pycache__']
/** What an experiment of the old layout has of its record in its place. */
const RECORD = ['runs', 'results']

/** A file or folder of a place; links and what isn’t a regular file are none. */
export interface PlaceEntry {
  /** From the place, with "/". */
  path: string
  isFolder: boolean
}

/** What lies in a place, the outermost first. */
export async function placeEntries(pile: string): Promise<PlaceEntry[]> {
  const entries: PlaceEntry[] = []
  const ownRecord = recordOf(pile) === pile ? RECORD : []
  let folders = ['']
  for (let deep = 0; deep <= MOST_DEEP; deep++) {
    const inner: string[] = []
    for (const folder of folders) {
      const isPassedOver = (name: string) =>
        name.startsWith('.') || PASSED_OVER.includes(name) || (!folder && ownRecord.includes(name))
      for (const entry of await entriesBelow(join(pile, folder))) {
        if (isPassedOver(entry.name) || !(entry.isFile() || entry.isDirectory())) continue
        const path = folder ? `${folder}/${entry.name}` : entry.name
        entries.push({ path, isFolder: entry.isDirectory() })
        if (entries.length === MOST) return entries
        if (entry.isDirectory()) inner.push(path)
      }
    }
    folders = inner
  }
  return entries
}

function entriesBelow(folder: string) {
  return readdir(folder, { withFileTypes: true }).catch(() => [])
}
