import { lstatSync } from 'node:fs'
import type { Files } from '#packages/store'

/** A program’s text. */
export const PROGRAM = 'program.js'
/** The folder of the scripts that it runs. */
export const SCRIPTS = 'scripts'

/** Longer ones are data, which nobody reads before they approve it. */
const MOST_BYTES = 20_000_000

/** The files that a person approves, by their path in the program’s folder. */
export type WorkingFiles = Record<string, string>

/**
 * Whether a path of a program’s folder is one of its working files. Only these are hashed and
 * approved, so nothing else of the folder is ever started.
 */
export function isWorkingFile(path: string): boolean {
  if (path === PROGRAM) return true
  const parts = path.split('/')
  return (
    parts[0] === SCRIPTS &&
    parts.length > 1 &&
    parts.every((part) => part !== '' && !part.startsWith('.')) &&
    !path.includes('__pycache__') &&
    !path.includes('node_modules')
  )
}

/** The working files as they are now; what can’t be read as text is left out, and so is any link. */
export function workingFiles(folder: Files): WorkingFiles {
  // A link could hand a program any file of the person’s as a script of its own.
  const below = entryAt(folder.path(SCRIPTS))
  const scripts = !below || below.isDirectory() ? scriptsIn(folder, SCRIPTS) : []
  const read = [PROGRAM, ...scripts]
    .filter((path) => isTextFile(folder, path))
    .map((path) => [path, folder.readBytes(path)?.toString('utf8')] as const)
  return Object.fromEntries(read.filter((entry) => entry[1] !== undefined)) as WorkingFiles
}

/** Each look passes here, so it never enters a folder of thousands of packages. */
function scriptsIn(folder: Files, below: string): string[] {
  return folder.list(below).flatMap(({ name, dir }) => {
    const path = `${below}/${name}`
    if (!isWorkingFile(path)) return []
    return dir ? scriptsIn(folder, path) : [path]
  })
}

/** No link, and no pipe, which would keep its reader waiting. A folder in memory has neither. */
function isTextFile(folder: Files, path: string): boolean {
  const file = entryAt(folder.path(path))
  return file ? file.isFile() && file.size <= MOST_BYTES : folder.exists(path)
}

function entryAt(path: string) {
  try {
    return lstatSync(path)
  } catch {
    return undefined
  }
}
