import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { readDesign } from '../folder/design-file.ts'
import { screenFilesOf } from '../folder/screens-files.ts'
import { revOf } from '../folder/sources.ts'
import { head } from '../git/git.ts'
import { treeAt } from '../git/trees.ts'
import { cacheDir, dirOf } from '../store/folders.ts'
import type { DesignProject } from '../types/project.ts'

/**
 * The folder that pictures are taken from: while the design is drawn, the files of its last
 * version, unless that one doesn’t know the screen.
 */
export function shotDir(project: DesignProject, screen?: string): string {
  const dir = dirOf(project)
  const commit = project.drawing && existsSync(dir) ? head(dir) : undefined
  if (!commit) return dir
  const tree = treeAt(dir, commit, join(cacheDir(project), 'trees', commit))
  return !screen || hasScreen(tree, screen) ? tree : dir
}

/** Names the sources that a picture taken now would show. */
export function sourceRev(project: DesignProject): string {
  return sourceMark(shotDir(project))
}

export function sourceMark(dir: string): string {
  return existsSync(dir) ? `v3.${revOf(dir)}` : '0'
}

function hasScreen(dir: string, screen: string) {
  return (
    readDesign(dir).screens.some(({ id }) => id === screen) ||
    screenFilesOf(dir, screen) !== undefined
  )
}
