import { existsSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { messageOf } from '#packages/contracts'
import { copyIndex } from '#packages/git'
import { writeAtomic } from '#packages/store'
import { readInPlace } from '../places/file-in-place.ts'
import { recordOf } from '../places/records.ts'
import { refreshBig } from './big-files.ts'
import { filesOf } from './files-of.ts'
import { gitDirOf, indexesOf, makeRepository, run, splitAtNul } from './repository.ts'

/** Beside a busy program most of them fail, each after some milliseconds. */
const MOST_TRIES = 100

const HEAD_OF_IGNORED = `# Written by Lab. Files over 50 MB are not in the quiet snapshots; the record's .lab/big.json names each with its
# size and hash.
`

/** What a place holds at a time. */
export interface PlaceState {
  /** The id of its files. */
  tree: string
  /** Of all of them together. */
  bytes: number
  /** The SHA-256 of each file that is too big for snapshots, by its path. */
  big: Record<string, string>
}

/**
 * Brings an index in step with the place. It begins from the one that was so last: git would read
 * every file again that only the other one knows.
 */
export async function stage(pile: string, env?: ReturnType<typeof ownIndex>): Promise<PlaceState> {
  await makeRepository(pile)
  const { last, now } = indexesOf(pile)
  const [from, to] = env ? [last, now] : [now, last]
  if (writtenAt(from) > writtenAt(to)) copyIndex(from, to)
  const { files, links, repositories, refused } = await filesOf(pile)
  const hashes = await refreshBig(pile, files)
  const big = Object.keys(hashes)
  // What is written below would bring back the folder of an experiment that was deleted meanwhile.
  if (!existsSync(join(gitDirOf(pile), 'HEAD'))) throw new Error(`${pile} isn’t there any more`)
  ignore(pile, [...big, ...repositories, ...refused])
  await leaveOut(pile, [...big, ...refused], env)
  await addChanges(pile, env)
  const paths = new Set([...files.keys(), ...links]).difference(new Set(big))
  await addWithin(pile, repositories, paths, env)
  const tree = (await run(pile, ['write-tree'], { env })).trim()
  const bytes = files.values().reduce((sum, file) => sum + file.bytes, 0)
  return { tree, bytes, big: hashes }
}

/** Brings in what `exclude` and the place’s own ignore files let through. */
async function addChanges(pile: string, env: Record<string, string> = {}) {
  try {
    await run(pile, ['add', '-A', '--', '.'], { env })
    return
  } catch (error) {
    if (!/unable to (stat|index)|failed to insert|short read/.test(messageOf(error))) throw error
  }
  // Somebody works there, and `add` gives up at each file that went since it looked.
  const changes = ['ls-files', '-z', '--others', '--modified', '--exclude-standard', '--', '.']
  const add = ['update-index', '--add', '--remove', '--replace', '-z', '--stdin']
  for (let tries = 1; ; tries++) {
    try {
      await run(pile, add, { env, input: await run(pile, changes, { env }) })
      return
    } catch (error) {
      if (tries === MOST_TRIES) throw error
    }
  }
}

/** Has git leave the repository’s own index as it is. */
export function ownIndex(pile: string) {
  return { GIT_INDEX_FILE: indexesOf(pile).now }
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

export async function leaveOut(pile: string, paths: string[], env: Record<string, string> = {}) {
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
