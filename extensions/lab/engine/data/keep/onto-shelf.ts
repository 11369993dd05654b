import { constants, existsSync, lstatSync, mkdirSync, renameSync, rmSync, statSync } from 'node:fs'
import { cp, mkdir, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { badInput, messageOf, missing } from '#packages/contracts'
import { fileInPlace } from '../../places/file-in-place.ts'
import { shelfName } from '../../places/shelves.ts'
import { lab } from '../../state/lab.ts'

/*
 * How things of a place get onto a shelf. `rest` writes their cards, at once and without a wait: when it
 * fails, the place and the shelf are as before.
 */

/** A shelf’s folder for copies under way, whose name no thing there can have. */
const DRAFT = '.keeping'

/** Refuses a name that can’t be one, or that something on the shelf has, be it without a card. */
export function refuseShelfName(shelf: string, name: string, noun: string, fix?: string) {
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
  shelf: string,
  folder: string,
  { pile, path, name }: { pile: string; path: string; name: string },
  rest: () => void,
) {
  await withShelfDraft(shelf, async (draft) => {
    const isCopied = await fileInPlace(pile, path, async (file) => {
      await file.copyTo(join(draft, name))
      return true
    })
    if (!isCopied) throw missing(`There is no ${path} in this experiment.`)
    lab().closed.throwIfAborted()
    moveWith(shelf, draft, join(shelf, folder), rest)
  })
}

/** Moves a file or folder to that path on a shelf, also to another disk: then it leaves its old place last. */
export async function moveOnto(shelf: string, from: string, path: string, rest: () => void) {
  const to = join(shelf, path)
  mkdirSync(shelf, { recursive: true })
  if (statSync(from).dev === statSync(shelf).dev) {
    moveWith(shelf, from, to, rest)
    return
  }
  await withShelfDraft(shelf, async (draft) => {
    const copy = join(draft, 'copy')
    await cp(from, copy, {
      recursive: true,
      verbatimSymlinks: true,
      preserveTimestamps: true,
      mode: constants.COPYFILE_FICLONE,
    })
    lab().closed.throwIfAborted()
    moveWith(shelf, copy, to, rest)
  })
  const { log } = lab()
  await rm(from, { recursive: true, force: true }).catch((error) =>
    log(`lab: ${from} is on the shelf now, and wasn’t removed`, error),
  )
}

/** What a quit cuts off goes with the next one: things are kept one after another. */
async function withShelfDraft(shelf: string, work: (draft: string) => Promise<void>) {
  const draft = join(shelf, DRAFT)
  await rm(draft, { recursive: true, force: true })
  await mkdir(draft, { recursive: true })
  try {
    await work(draft)
  } finally {
    await rm(draft, { recursive: true, force: true })
  }
}

function moveWith(shelf: string, from: string, to: string, rest: () => void) {
  const folder = dirname(to)
  const isOwn = folder !== shelf
  // It throws when somebody else made it meanwhile.
  if (isOwn) mkdirSync(folder)
  try {
    renameSync(from, to)
    try {
      rest()
    } catch (error) {
      renameSync(to, from)
      throw error
    }
  } catch (error) {
    // What couldn’t go back stays.
    if (isOwn && !existsSync(to)) rmSync(folder, { recursive: true, force: true })
    throw error
  }
}
