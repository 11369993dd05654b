import { constants, lstatSync, mkdirSync, renameSync, rmSync } from 'node:fs'
import { cp, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { badInput, messageOf, missing } from '#packages/contracts'
import { fileInPlace } from '../../places/file-in-place.ts'
import { shelfName } from '../../places/shelves.ts'
import { lab } from '../../state/lab.ts'

/*
 * How things of a place get onto a shelf. `rest` writes their cards, at once and without a wait: when it
 * fails, the place and the shelf are as before.
 */

/** Refuses a name that can’t be one, or that something on the shelf has, be it without a card. */
export function refuseTaken(shelf: string, name: string, noun: string, fix?: string) {
  try {
    shelfName(name)
  } catch (error) {
    throw badInput(messageOf(error), { fix: 'Use letters, digits, dots, “-” and “_”.' })
  }
  if (!lstatSync(join(shelf, name), { throwIfNoEntry: false })) return
  const called = noun === 'function' ? `lab.${name}` : name
  throw badInput(`There is a ${noun} called ${called} on the shelf already.`, { fix })
}

/** Copies a file of a place into a new folder on a shelf. */
export async function copyOnto(
  folder: string,
  { pile, path, name }: { pile: string; path: string; name: string },
  rest: () => void,
) {
  makeFolder(folder)
  try {
    const copied = await fileInPlace(pile, path, async (file) => {
      await file.copyTo(join(folder, name))
      return true
    })
    if (!copied) throw missing(`There is no ${path} in this experiment.`)
    lab().closed.throwIfAborted()
    rest()
  } catch (error) {
    rmSync(folder, { recursive: true, force: true })
    throw error
  }
}

/** A new folder on a shelf; throws when somebody else made it meanwhile. */
export function makeFolder(folder: string) {
  mkdirSync(dirname(folder), { recursive: true })
  mkdirSync(folder)
}

/** Moves a file or folder, also to another disk: then it leaves its old place last. */
export async function moveOnto(from: string, to: string, rest: () => void) {
  const isCopy = await broughtAsCopy(from, to)
  try {
    rest()
  } catch (error) {
    if (isCopy) await rm(to, { recursive: true, force: true })
    else renameSync(to, from)
    throw error
  }
  if (isCopy) await rm(from, { recursive: true, force: true }).catch(notRemoved)

  function notRemoved(error: unknown) {
    lab().log(`lab: ${from} is on the shelf now, and wasn’t removed`, error)
  }
}

async function broughtAsCopy(from: string, to: string): Promise<boolean> {
  mkdirSync(dirname(to), { recursive: true })
  try {
    renameSync(from, to)
    return false
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error
  }
  try {
    await cp(from, to, {
      recursive: true,
      verbatimSymlinks: true,
      preserveTimestamps: true,
      mode: constants.COPYFILE_FICLONE,
    })
    lab().closed.throwIfAborted()
    return true
  } catch (error) {
    await rm(to, { recursive: true, force: true })
    throw error
  }
}
