import { git, head, tryGit } from './git.ts'
import { everyFileOf } from './history.ts'
import { AS_IS } from './keep.ts'
import { holds, removeIn, safePaths } from './paths.ts'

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

  const there = safe.filter((path) => holds(was, path))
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
 */
export function resetTo(dir: string, commit: string) {
  git(dir, ['read-tree', '--reset', '-u', commit])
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
