import { lstatSync } from 'node:fs'
import type { Files } from '#packages/store'

/** A program’s text. */
export const PROGRAM = 'program.js'
/** The folder of the scripts that it runs. */
export const SCRIPTS = 'scripts'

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

/** The working files as they are now; one that can’t be read is left out, and so is any link. */
export function workingFiles(folder: Files): WorkingFiles {
  const scripts = isLink(folder.path(SCRIPTS)) ? [] : folder.walk(SCRIPTS)
  const read = [PROGRAM, ...scripts]
    .filter((path) => isWorkingFile(path) && !isLink(folder.path(path)))
    .map((path) => [path, folder.readBytes(path)?.toString('utf8')] as const)
  return Object.fromEntries(read.filter((entry) => entry[1] !== undefined)) as WorkingFiles
}

/** A link could hand a program any file of the person’s as a script of its own. */
function isLink(path: string): boolean {
  return lstatSync(path, { throwIfNoEntry: false })?.isSymbolicLink() ?? false
}
