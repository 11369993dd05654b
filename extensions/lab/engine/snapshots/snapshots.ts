import { rmdirSync, rmSync, statSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { present } from '#packages/contracts'
import { copyIndex } from '#packages/git'
import { writeAtomic } from '#packages/store'
import { readInPlace } from '../places/file-in-place.ts'
import { reallyInside } from '../places/paths.ts'
import { recordOf } from '../places/records.ts'
import { refreshBig } from './big-files.ts'
import { filesOf } from './files-of.ts'
import { afterOthers, gitDirOf, indexesOf, makeRepository, run } from './repository.ts'

/*
 * Quiet snapshots of a place, so that it can go back to how it was after any run. All of these wait for
 * one another, place by place, and none holds up the engine.
 */

const HEAD_OF_IGNORED = `# Written by Lab. Files over 50 MB are not in the quiet snapshots; the record's .lab/big.json names each with its
# size and hash.
`

/** Makes the repository when there is none, and the first snapshot; gives its id. */
export function startSnapshots(pile: string, message = 'Lab: the question'): Promise<string> {
  return afterOthers(pile, async () => {
    return (await commit(pile, message)) ?? (await headOf(pile)) ?? ''
  })
}

/** Undefined when nothing changed since the last one: then `head` names that. */
export function snapshot(pile: string, message: string): Promise<string | undefined> {
  return afterOthers(pile, () => commit(pile, message))
}

/** The latest snapshot’s id. */
export function head(pile: string): Promise<string | undefined> {
  return afterOthers(pile, () => headOf(pile))
}

/** The latest snapshot’s id, but for the one with this message. */
export function headBefore(pile: string, message: string): Promise<string | undefined> {
  return afterOthers(pile, async () => {
    const last = await headOf(pile)
    if (!last) return undefined
    const [parent, words] = (await run(pile, ['log', '-1', '--format=%P%n%s', last])).split('\n')
    return words === message && parent ? parent : last
  })
}

/** What a place holds at a time. */
export interface PlaceState {
  /** The id of its files. */
  tree: string
  /** Of all of them together. */
  bytes: number
  /** The SHA-256 of each file that is too big for snapshots, by its path. */
  big: Record<string, string>
}

/** The place as it is, of which there may be no snapshot. */
export function stateNow(pile: string): Promise<PlaceState> {
  return afterOthers(pile, () => stage(pile, ownIndex(pile)))
}

/** The id of the place’s files as they are. */
export async function treeNow(pile: string): Promise<string> {
  return (await stateNow(pile)).tree
}

/** The place as it is, and the snapshot that has it so: a new one when anything changed. */
export function keepState(
  pile: string,
  message: string,
): Promise<PlaceState & { snapshot?: string }> {
  return afterOthers(pile, async () => {
    const state = await stage(pile)
    const id = (await commitTree(pile, state.tree, message)) ?? (await headOf(pile))
    return present({ ...state, snapshot: id })
  })
}

/** The paths that differ between two trees or snapshots. */
export function changedBetween(pile: string, from: string, to: string): Promise<string[]> {
  const args = ['diff-tree', '-r', '-z', '--name-only', '--no-renames', from, to]
  return afterOthers(pile, async () => splitAtNul(await run(pile, args)))
}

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

async function headOf(pile: string): Promise<string | undefined> {
  try {
    return (await run(pile, ['rev-parse', '--verify', '-q', 'HEAD'])).trim() || undefined
  } catch {
    return undefined
  }
}

async function commit(pile: string, message: string): Promise<string | undefined> {
  const { tree } = await stage(pile)
  return commitTree(pile, tree, message)
}

async function commitTree(
  pile: string,
  tree: string,
  message: string,
): Promise<string | undefined> {
  const last = await headOf(pile)
  if (last && (await run(pile, ['rev-parse', `${last}^{tree}`])).trim() === tree) return undefined
  const parent = last ? ['-p', last] : []
  const id = (await run(pile, ['commit-tree', tree, ...parent, '-m', message])).trim()
  await run(pile, ['update-ref', 'HEAD', id])
  return id
}

/** Has git leave the repository’s own index as it is. */
function ownIndex(pile: string) {
  return { GIT_INDEX_FILE: indexesOf(pile).now }
}

/**
 * Brings an index in step with the place. It begins from the one that was so last: git would read
 * every file again that only the other one knows.
 */
async function stage(pile: string, env?: ReturnType<typeof ownIndex>): Promise<PlaceState> {
  await makeRepository(pile)
  const { last, now } = indexesOf(pile)
  const [from, to] = env ? [last, now] : [now, last]
  if (writtenAt(from) > writtenAt(to)) copyIndex(from, to)
  const { files, links, repositories, refused } = await filesOf(pile)
  const hashes = await refreshBig(pile, files)
  const big = Object.keys(hashes)
  ignore(pile, [...big, ...repositories, ...refused])
  await leaveOut(pile, [...big, ...refused], env)
  await run(pile, ['add', '-A', '--', '.'], { env })
  const paths = new Set([...files.keys(), ...links]).difference(new Set(big))
  await addWithin(pile, repositories, paths, env)
  const tree = (await run(pile, ['write-tree'], { env })).trim()
  const bytes = files.values().reduce((sum, file) => sum + file.bytes, 0)
  return { tree, bytes, big: hashes }
}

/** What `add` passes over. Written only when it changed. */
function ignore(pile: string, paths: string[]) {
  const own = recordOf(pile) === pile ? '/runs/\n/.lab/\n' : ''
  const patterns = paths.sort().map((path) => `/${path.replace(/[\\*?[\]!#]|^ | $/g, '\\$&')}\n`)
  const text = HEAD_OF_IGNORED + own + patterns.join('')
  const info = join(gitDirOf(pile), 'info')
  if (readInPlace(info, 'exclude')?.toString() !== text) writeAtomic(join(info, 'exclude'), text)
}

function writtenAt(file: string): number {
  return statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0
}

async function leaveOut(pile: string, paths: string[], env: Record<string, string> = {}) {
  if (paths.length === 0) return
  const input = paths.join('\0')
  await run(pile, ['update-index', '--force-remove', '-z', '--stdin'], { env, input })
}

/**
 * The files of repositories in the place. `add` would take each of these for one link, which nothing
 * can be put back from, and fail at one without a commit.
 */
async function addWithin(
  pile: string,
  repositories: string[],
  paths: Set<string>,
  env: Record<string, string> = {},
) {
  if (repositories.length === 0) return
  const isWithin = (path: string) => repositories.some((folder) => path.startsWith(`${folder}/`))
  const before = splitAtNul(await run(pile, ['ls-files', '-z', '--', ...repositories], { env }))
  // First, as a folder may be a link or a file by now.
  await leaveOut(
    pile,
    before.filter((path) => !paths.has(path)),
    env,
  )
  const input = [...paths].filter(isWithin).join('\0')
  if (!input) return
  await run(pile, ['update-index', '--add', '--remove', '-z', '--stdin'], { env, input })
}

function splitAtNul(text: string): string[] {
  return text.split('\0').filter(Boolean)
}
