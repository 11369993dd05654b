import { basename, dirname, isAbsolute, join, relative, sep } from 'node:path'
import { within } from '#packages/os'
import { recordOf } from '../places/records.ts'

/** A path as the thread shows it: from the place, and of a file elsewhere its name. */
export function shownInPlace(pile: string, path: string): string {
  if (!isAbsolute(path)) return path.replace(/^\.\//, '')
  const file = plainVar(path)
  const inside = folders(pile).find((folder) => file !== folder && within(file, folder))
  return inside === undefined ? basename(path) : relative(inside, file).replaceAll(sep, '/')
}

/** Until its first answer names it, a place is called as its experiment’s id. */
function folders(pile: string) {
  return [pile, join(dirname(pile), basename(recordOf(pile)))].map(plainVar)
}

/** On a Mac both are the same folder. */
function plainVar(path: string) {
  return path.replace(/^\/private(?=\/var\/)/, '')
}
