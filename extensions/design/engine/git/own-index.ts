import { copyFileSync, existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { git } from './git.ts'

/**
 * Gives work an index of its own, so that what the person or a coding helper has staged stays as it
 * is. It starts as a copy of the folder’s, or empty.
 */
export function inOwnIndex<Answer>(
  dir: string,
  start: 'copy' | 'empty',
  work: (env: { GIT_INDEX_FILE: string }) => Answer,
): Answer {
  const folder = mkdtempSync(join(tmpdir(), 'design-index-'))
  const own = join(folder, 'index')
  try {
    if (start === 'copy') {
      const index = resolve(dir, git(dir, ['rev-parse', '--git-path', 'index']).trim())
      if (existsSync(index)) copyFileSync(index, own)
    }
    return work({ GIT_INDEX_FILE: own })
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
}
