import { basename, dirname, isAbsolute, join, relative, sep } from 'node:path'
import { within } from '#packages/os'
import { recordOf } from '../places/records.ts'

/** A path as the thread shows it: from the place, and of a file elsewhere its name. */
export function shownInPlace(pile: string, path: string): string {
  if (!isAbsolute(path)) return path.replace(/^\.\//, '')
  const file = plainVar(path)
  const folders = foldersOf(pile).map(plainVar)
  const inside = folders.find((folder) => file !== folder && within(file, folder))
  return inside === undefined ? basename(path) : relative(inside, file).replaceAll(sep, '/')
}

/** The place, and what it was until the first answer named it: its experiment’s id. */
export function foldersOf(pile: string): string[] {
  return [pile, join(dirname(pile), basename(recordOf(pile)))]
}

/** On a Mac both are the same folder. */
function plainVar(path: string) {
  return path.replace(/^\/private(?=\/var\/)/, '')
}
