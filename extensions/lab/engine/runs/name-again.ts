import { existsSync, renameSync, statSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { foldersIn } from '../places/place-records.ts'

/** What stays the same when the folder gets another name; undefined when it isn’t there. */
export function folderNumber(pile: string): number | undefined {
  return statSync(pile, { throwIfNoEntry: false })?.ino
}

/**
 * Gives a place its name back. A run that may write in Documents can rename its own folder, and the
 * experiment would be in no list.
 */
export function nameAgain(pile: string, number: number | undefined) {
  if (number === undefined || existsSync(pile)) return
  const places = dirname(pile)
  const name = foldersIn(places).find((other) => folderNumber(join(places, other)) === number)
  if (name !== undefined) renameSync(join(places, name), pile)
}
