import { mkdtempSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { copyIndex } from '#packages/git'
import { git } from './git.ts'

/** How its folders begin. A kill leaves them, for the next start to remove. */
export const OWN_INDEX = 'design-index-'

/**
 * Gives work an index of its own, so that what the person or a coding helper has staged stays as it
 * is. It starts as a copy of the folder’s, or empty.
 */
export function inOwnIndex<Answer>(
  dir: string,
  start: 'copy' | 'empty',
  work: (env: { GIT_INDEX_FILE: string }) => Answer,
): Answer {
  const folder = mkdtempSync(join(tmpdir(), `${OWN_INDEX}${process.pid}-`))
  const own = join(folder, 'index')
  try {
    if (start === 'copy') copyIndex(indexFile(dir), own)
    return work({ GIT_INDEX_FILE: own })
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
}

/** An option’s folder has its index in the design’s repository. */
export function indexFile(dir: string): string {
  const repo = join(dir, '.git')
  if (statSync(repo, { throwIfNoEntry: false })?.isDirectory()) return join(repo, 'index')
  return resolve(dir, git(dir, ['rev-parse', '--git-path', 'index']).trim())
}

/** Fills an index with a commit’s files but for some. */
export function readWithout(
  dir: string,
  commit: string,
  paths: string[],
  env: { GIT_INDEX_FILE: string },
) {
  git(dir, ['read-tree', commit], { env })
  if (paths.length === 0) return
  const input = paths.join('\0')
  git(dir, ['update-index', '--force-remove', '-z', '--stdin'], { env, input })
}
