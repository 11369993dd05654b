import { rmdirSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { readInPlace } from '../places/file-in-place.ts'
import { reallyInside } from '../places/paths.ts'
import { refreshBig } from './big-files.ts'
import { filesOf } from './files-of.ts'
import { afterOthers, run, splitAtNul } from './repository.ts'
import { commit, commitTree, headOf } from './snapshots.ts'
import { leaveOut, ownIndex } from './stage.ts'

/**
 * Puts the place back as a snapshot has it, and takes one before and one after. Files too big for
 * snapshots stay as they are. When it breaks off, the place is as it was before, and it throws.
 */
export function restoreTo(
  pile: string,
  id: string,
  message: string,
  before: string,
): Promise<{ before?: string; after?: string }> {
  return afterOthers(pile, async () => {
    const first = await commit(pile, before)
    const tree = await treeToPutBack(pile, id)
    const hidden = await commitHidden(pile, tree, before)
    const last = await headOf(pile)
    try {
      await putBack(pile, tree)
    } catch (error) {
      if (last) {
        await removeAdded(pile, last, tree)
        await putBack(pile, last)
      }
      throw error
    }
    // One of the old layout, which snapshots of that time hold.
    const ignored = readInPlace(pile, '.gitignore')?.toString()
    if (ignored?.startsWith('# Written by Lab.')) rmSync(join(pile, '.gitignore'))
    return { before: hidden ?? first, after: await commit(pile, message) }
  })
}

/**
 * Takes one more snapshot, of the files that the place’s own `.gitignore` hides and this tree would be
 * written over.
 */
async function commitHidden(
  pile: string,
  tree: string,
  message: string,
): Promise<string | undefined> {
  const { files, links } = await filesOf(pile)
  const paths = new Set([...files.keys(), ...links]).intersection(
    new Set(await addedIn(pile, 'HEAD', tree)),
  )
  if (paths.size === 0) return undefined
  await run(pile, ['update-index', '--add', '-z', '--stdin'], { input: [...paths].join('\0') })
  return commitTree(pile, (await run(pile, ['write-tree'])).trim(), message)
}

async function putBack(pile: string, tree: string) {
  await run(pile, ['read-tree', '-u', '--reset', tree])
}

/** Removes what only the second tree has. Git doesn’t know any more that it wrote it. */
async function removeAdded(pile: string, from: string, to: string) {
  for (const path of await addedIn(pile, from, to)) {
    const file = join(pile, path)
    if (!reallyInside(pile, dirname(file))) continue
    rmSync(file, { force: true })
    removeEmpty(pile, dirname(file))
  }
}

/** The paths that only the second tree has. */
async function addedIn(pile: string, from: string, to: string): Promise<string[]> {
  const args = ['diff-tree', '-r', '-z', '--name-only', '--no-renames', '--diff-filter=A', from, to]
  return splitAtNul(await run(pile, args))
}

/** Removes a folder of the place, and those around it, as long as nothing is in them. */
function removeEmpty(pile: string, folder: string) {
  try {
    for (let at = folder; at !== pile; at = dirname(at)) rmdirSync(at)
  } catch {
    // Something is.
  }
}

/** A snapshot’s tree without what no snapshot has by now: git would write the old file over it. */
async function treeToPutBack(pile: string, id: string): Promise<string> {
  const env = ownIndex(pile)
  await run(pile, ['read-tree', '--reset', id], { env })
  const { files, refused } = await filesOf(pile)
  await leaveOut(pile, [...Object.keys(await refreshBig(pile, files)), ...refused], env)
  return (await run(pile, ['write-tree'], { env })).trim()
}
