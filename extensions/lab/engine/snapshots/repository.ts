import { existsSync, mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { inTurn } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { type GitOptions, git } from '#packages/git'
import { writeAtomic } from '#packages/store'
import { refuseLink } from '../places/paths.ts'
import { recordOf } from '../places/records.ts'

/*
 * The repository of a place’s snapshots. It lies in the record, so the place shows nothing of it, and
 * no run can change it.
 */

/** Whatever the person set up for their own repositories stays out of it. */
const OPTIONS = [
  ['commit.gpgsign', 'false'],
  ['user.name', 'Lab'],
  ['user.email', 'lab@tessary.local'],
  ['core.quotepath', 'off'],
  ['core.autocrlf', 'false'],
  ['core.excludesFile', ''],
  ['core.attributesFile', ''],
  // One file called ".git " or "git~1" would keep all others out of the snapshots.
  ['core.protectNTFS', 'false'],
  ['core.protectHFS', 'false'],
  ['safe.directory', '*'],
].flatMap(([name, value]) => ['-c', `${name}=${value}`])

const ENV = {
  LC_ALL: 'C',
  GIT_CONFIG_GLOBAL: '/dev/null',
  GIT_CONFIG_NOSYSTEM: '1',
  // A file may be called ":(glob)**".
  GIT_LITERAL_PATHSPECS: '1',
}

/** What a place’s own `.gitattributes` says would change files on their way in and out. */
const AS_THEY_ARE = '* -text -ident -filter -working-tree-encoding\n'

/** By the records: what waits for one another, and how much of it isn’t done. */
const turns = perEngine(() => new Map<string, { turn: ReturnType<typeof inTurn>; going: number }>())

/** What is done with one place’s snapshots waits for one another. */
export async function afterOthers<Answer>(
  pile: string,
  work: () => Promise<Answer>,
): Promise<Answer> {
  const record = recordOf(pile)
  const own = turns().get(record) ?? { turn: inTurn(), going: 0 }
  turns().set(record, own)
  own.going++
  try {
    return await own.turn(async () => {
      refuseLink(pile)
      return work()
    })
  } finally {
    own.going--
    if (own.going === 0) turns().delete(record)
  }
}

/** Whether a snapshot of the place is being taken or put back. */
export function isInSnapshots(pile: string): boolean {
  return turns().has(recordOf(pile))
}

export function gitDirOf(pile: string): string {
  return join(recordOf(pile), '.git')
}

/** What git knows of the place’s files: as the last snapshot has them, and as they were measured last. */
export function indexesOf(pile: string) {
  const dir = gitDirOf(pile)
  return { last: join(dir, 'index'), now: join(dir, 'now-index') }
}

/** Runs git on the place. Throws with git’s own words when it fails. */
export async function run(pile: string, args: string[], options: GitOptions = {}): Promise<string> {
  const where = [`--git-dir=${gitDirOf(pile)}`, `--work-tree=${pile}`]
  const ask = (what = args) =>
    git([...OPTIONS, ...where, ...what], pile, { ...options, env: { ...ENV, ...options.env } })
  let answer = await ask()
  // Only one command goes at a time, so whoever made the lock was killed.
  const lock = /Unable to create '(.+\.lock)': File exists/.exec(answer.err)?.[1]
  if (!answer.ok && lock) {
    rmSync(lock, { force: true })
    answer = await ask()
  }
  if (!answer.ok && /index file (corrupt|smaller)/.test(answer.err)) {
    // A power cut left it half written. All that it knew stands in the last snapshot and the files.
    for (const index of Object.values(indexesOf(pile))) rmSync(index, { force: true })
    await ask(['read-tree', 'HEAD'])
    answer = await ask()
  }
  if (!answer.ok) throw new Error(answer.err.trim() || `git ${args.join(' ')} failed`)
  return answer.out
}

/** The paths of an answer to `-z`. */
export function splitAtNul(text: string): string[] {
  return text.split('\0').filter(Boolean)
}

/** Makes the repository where there is none, or has one of the old layout keep files as they are. */
export async function makeRepository(pile: string) {
  const dir = gitDirOf(pile)
  const attributes = join(dir, 'info', 'attributes')
  if (existsSync(attributes)) return
  // A place that was deleted must not come back.
  if (!existsSync(pile)) throw new Error(`${pile} isn’t there`)
  // Git makes the folder of what is kept last: without it a crash or a full disk broke off the making.
  if (!existsSync(join(dir, 'objects'))) rmSync(dir, { recursive: true, force: true })
  if (!existsSync(join(dir, 'HEAD'))) {
    mkdirSync(dir, { recursive: true })
    const { ok, err } = await git(['init', '-q', '--bare', '-b', 'main', dir], pile, { env: ENV })
    if (!ok) throw new Error(err.trim())
  }
  writeAtomic(attributes, AS_THEY_ARE)
}
