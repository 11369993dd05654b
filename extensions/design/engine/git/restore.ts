import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { git, head, splitAtNul, tryGit } from './git.ts'
import { everyFileOf } from './history.ts'
import { AS_IS } from './keep.ts'
import { inOwnIndex, readWithout } from './own-index.ts'
import { holdsPath, removeIn, safePaths } from './paths.ts'

/**
 * Puts paths back as they were when `from` kept the folder, staged and unstaged, else as last
 * committed. Of those that weren’t there, only the ones in `made` are removed; all of them when it
 * is absent.
 */
export function restore(dir: string, paths: string[], made?: Set<string>, from?: string) {
  const safe = safePaths(paths)
  if (safe.length === 0) return
  const index = from && indexOf(dir, from)
  const commit = index ? from : head(dir)
  const was = commit ? everyFileOf(dir, commit) : new Set<string>()
  // Without a commit nobody knows what was there before, so only what the draw made may go.
  if (!commit && !made) return

  const there = safe.filter((path) => holdsPath(was, path))
  const gone = safe.filter((path) => !there.includes(path) && (!made || made.has(path)))
  // First, since a folder may be where a file was.
  for (const path of gone) removeIn(dir, path)
  if (!commit) return
  checkOut(dir, commit, there)
  if (index) onPaths(dir, ['reset', '-q', index], safe)
  else onPaths(dir, ['reset', '-q', commit], gone)
}

/** Takes paths from a commit that has them. */
export function checkOut(dir: string, commit: string, paths: string[]) {
  onPaths(dir, ['checkout', '-q', commit], paths)
}

/**
 * Makes the files those of a commit and leaves the branch where it is, so that the next commit
 * records it. What differs from the last commit is lost, so commit it before: `changedFrom` tells.
 * Ignored files stay, also where the commit has one of that name.
 */
export function resetTo(dir: string, commit: string) {
  const diff = ['diff', '--cached', '--name-only', '--no-renames', '--diff-filter=D', '-z', commit]
  const coming = splitAtNul(git(dir, diff))
  const there = coming.filter((path) => existsSync(join(dir, path)))
  const ignored = there.length > 0 ? ignoredFiles(dir) : new Set<string>()
  const staying = there.filter((path) => holdsPath(ignored, path))
  const tree = staying.length > 0 ? treeWithout(dir, commit, staying) : commit
  orGone(dir, coming, () => git(dir, ['read-tree', '--reset', '-u', tree]))
}

/** The same for the last commit, after work that broke off: as much of it as the disk takes. */
export function resetToLast(dir: string) {
  git(dir, ['read-tree', '--reset', '-u', 'HEAD'])
}

/** Has work write these files. When it breaks off, those that weren’t there before go again. */
export function orGone(dir: string, paths: string[], write: () => void) {
  const fresh = paths.filter((path) => !existsSync(join(dir, path)))
  try {
    write()
  } catch (error) {
    for (const path of fresh) removeIn(dir, path)
    throw error
  }
}

function ignoredFiles(dir: string): Set<string> {
  return new Set(splitAtNul(git(dir, ['ls-files', '-o', '-i', '--exclude-standard', '-z'])))
}

function treeWithout(dir: string, commit: string, paths: string[]): string {
  return inOwnIndex(dir, 'empty', (env) => {
    readWithout(dir, commit, paths, env)
    return git(dir, ['write-tree'], { env }).trim()
  })
}

/** The commit that holds what was staged; undefined when `from` isn’t there. */
function indexOf(dir: string, from: string): string | undefined {
  const about = tryGit(dir, ['log', '-1', '--format=%P%n%s', from])
  if (about === undefined) return undefined
  const [parents = '', subject] = about.split('\n')
  return subject === AS_IS ? parents.split(' ').at(-1) : from
}

function onPaths(dir: string, args: string[], paths: string[]) {
  if (paths.length === 0) return
  const from = ['--pathspec-from-file=-', '--pathspec-file-nul']
  git(dir, [...args, ...from], { input: paths.join('\0') })
}
