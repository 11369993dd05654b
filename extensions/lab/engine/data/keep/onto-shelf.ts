import { constants, existsSync, lstatSync, mkdirSync, renameSync, rmSync, statSync } from 'node:fs'
import { cp, mkdir, rm } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { badInput, messageOf, missing } from '#packages/contracts'
import { diskFiles, type Files } from '#packages/store'
import { fileInPlace } from '../../places/file-in-place.ts'
import { shelfName } from '../../places/shelves.ts'
import { goingPulls } from '../../pulls/going-pulls.ts'
import { lab } from '../../state/lab.ts'

/*
 * How things of a place get onto a shelf. `rest` is done at once, without a wait: when it fails, the place
 * and the shelf are as before. `writeCard` writes into the thing’s folder before anybody sees it: what a
 * crash left without a card would hold its name for good, and be shown nowhere.
 */

/** A shelf’s folder for copies under way, whose name no thing there can have. */
const DRAFT = '.keeping'
const CARD_DRAFT = '.keeping-card'

interface ShelfSteps {
  writeCard?(folder: Files): void
  rest?(): void
}

/** Refuses a name that can’t be one, or that something on the shelf has, be it without a card. */
export function refuseShelfName(shelf: string, name: string, noun: string, fix?: string) {
  try {
    shelfName(name)
  } catch (error) {
    throw badInput(messageOf(error), { fix: 'Use letters, digits, dots, “-” and “_”.' })
  }
  const isPulled = [...goingPulls().values()].some(
    ({ plan }) => plan.kind === noun && plan.shelf.toLowerCase() === name.toLowerCase(),
  )
  // Its card would take the place of this one’s when it lands.
  if (isPulled) throw badInput(`A ${noun} called ${name} is on its way to the shelf.`, { fix })
  if (!lstatSync(join(shelf, name), { throwIfNoEntry: false })) return
  const called = noun === 'function' ? `lab.${name}` : name
  throw badInput(`There is a ${noun} called ${called} on the shelf already.`, { fix })
}

/** Copies a file of a place into a new folder on a shelf. */
export async function copyOnto(
  shelf: string,
  folder: string,
  { pile, path, name }: { pile: string; path: string; name: string },
  { writeCard, rest }: ShelfSteps,
) {
  await withShelfDraft(shelf, async (draft) => {
    const isCopied = await fileInPlace(pile, path, async (file) => {
      await file.copyTo(join(draft, name))
      return true
    })
    if (!isCopied) throw missing(`There is no ${path} in this experiment.`)
    lab().closed.throwIfAborted()
    writeCard?.(diskFiles(draft))
    moveWith(shelf, draft, join(shelf, folder), { rest })
  })
}

/** Moves a file or folder to that path on a shelf, also to another disk: then it leaves its old place last. */
export async function moveOnto(shelf: string, from: string, path: string, steps: ShelfSteps) {
  const to = join(shelf, path)
  mkdirSync(shelf, { recursive: true })
  if (statSync(from).dev === statSync(shelf).dev) {
    moveWith(shelf, from, to, steps)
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
    moveWith(shelf, copy, to, steps)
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

function moveWith(shelf: string, from: string, to: string, { writeCard, rest }: ShelfSteps) {
  const folder = dirname(to)
  const isOwn = folder !== shelf
  if (isOwn) makeFolder(shelf, folder, writeCard)
  try {
    renameSync(from, to)
    try {
      rest?.()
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

function makeFolder(shelf: string, folder: string, writeCard: ShelfSteps['writeCard']) {
  const files = diskFiles(shelf)
  files.remove(CARD_DRAFT)
  try {
    mkdirSync(join(shelf, CARD_DRAFT))
    writeCard?.(files.at(CARD_DRAFT))
    // It throws when somebody else made the folder meanwhile.
    files.move(CARD_DRAFT, basename(folder))
  } catch (error) {
    files.remove(CARD_DRAFT)
    throw error
  }
}
