import { type Dirent, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { endingOf } from '../../../catalogue/tools.ts'
import { documentsDir } from '../../places/folders.ts'
import { reallyInside } from '../../places/paths.ts'
import { lab } from '../../state/lab.ts'

/** The SQLite files of Documents, by their paths there. */
export function databaseFiles(): string[] {
  return documentsFiles(['.db', '.sqlite', '.sqlite3'])
}

/** The files of Documents with one of these endings: their paths there with "/", sorted. */
export function documentsFiles(endings: string[]): string[] {
  const root = documentsDir(lab().root)
  const files: string[] = []

  function look(folder: string) {
    for (const entry of entriesIn(join(root, folder))) {
      const path = folder ? `${folder}/${entry.name}` : entry.name
      if (entry.isDirectory()) look(path)
      else if (endings.includes(endingOf(entry.name)) && isFile(entry, path)) files.push(path)
    }
  }
  /** A run may leave a link to any file of the person’s. */
  function isFile(entry: Dirent, path: string) {
    if (!entry.isSymbolicLink()) return entry.isFile()
    const file = join(root, path)
    const isThere = statSync(file, { throwIfNoEntry: false })?.isFile() ?? false
    return isThere && reallyInside(root, file)
  }
  look('')
  return files.sort()
}

/** None of a folder that can’t be read. */
function entriesIn(folder: string): Dirent[] {
  try {
    const entries = readdirSync(folder, { withFileTypes: true })
    return entries.filter(({ name }) => !name.startsWith('.') && name !== 'node_modules')
  } catch {
    return []
  }
}
