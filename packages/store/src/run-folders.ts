import { lstatSync, mkdirSync, readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { partsOf } from './keys.ts'
import { Clock } from './seams.ts'
import type { RunFolders } from './types.ts'

const TEMP_AGE = 24 * 60 * 60 * 1000

/** Pasted files were kept there once, and the messages that they came with still name them. */
const IN_CHATS = ['attached']

/** A scratch folder for each run, below `root`. */
export function runFolders(root: string): RunFolders {
  // A run’s id is checked as a key: "" or ".." would name the folder of all runs, or the home.
  const folderOf = (run: string) => join(root, partsOf(run).join('-'))

  return {
    of(run) {
      const folder = folderOf(run)
      mkdirSync(folder, { recursive: true, mode: 0o700 })
      return folder
    },
    drop(run) {
      try {
        rmSync(folderOf(run), { recursive: true, force: true })
      } catch {}
    },
    sweep(age = TEMP_AGE) {
      const until = Clock.now() - age
      return namesIn(root)
        .filter((name) => !IN_CHATS.includes(name))
        .filter((name) => removeOld(join(root, name), until)).length
    },
  }
}

function namesIn(folder: string) {
  try {
    return readdirSync(folder)
  } catch {
    return []
  }
}

function removeOld(path: string, until: number) {
  try {
    if (lstatSync(path).mtimeMs > until) return false
    rmSync(path, { recursive: true, force: true })
    return true
  } catch {
    return false
  }
}
