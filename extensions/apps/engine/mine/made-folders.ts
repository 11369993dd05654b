import { mkdirSync, readdirSync, rmdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { madeRoot } from './rows.ts'

/** The folders in which extensions were made by talking, by name; none that can’t be read. */
export function madeFolders(): { name: string; path: string }[] {
  return madeNames(madeRoot())
    .filter((name) => !name.startsWith('.'))
    .sort()
    .map((name) => ({ name, path: join(madeRoot(), name) }))
    .filter(({ path }) => isFolder(path))
}

export function isFolder(path: string): boolean {
  try {
    return statSync(path).isDirectory()
  } catch {
    return false
  }
}

/** False for a folder with anything in it, which stays. */
export function removedEmpty(path: string): boolean {
  try {
    rmdirSync(path)
    return true
  } catch {
    return false
  }
}

function madeNames(folder: string) {
  try {
    // Were it missing, an archive called “mine” could be unpacked as it, and would run.
    mkdirSync(folder, { recursive: true })
    return readdirSync(folder)
  } catch {
    return []
  }
}
