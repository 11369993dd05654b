import { cpSync, existsSync, lstatSync, mkdirSync, rmSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { messageOf, TessaryError } from '#packages/contracts'
import { within } from '#packages/os'
import { Ids } from '#packages/store'
import { changedBetween, snapshot } from '../folder/sources.ts'
import { changedFrom } from '../git/commit.ts'
import { hasGit, head, isRepo } from '../git/git.ts'
import { beforeRef, dropBefore, keepAsIs } from '../git/keep.ts'
import { removeIn } from '../git/paths.ts'
import { restore } from '../git/restore.ts'
import { syncDesign } from '../scaffold/sync-design.ts'
import { tidy } from '../scaffold/tidy.ts'
import { design } from '../store/design.ts'
import { cacheRoot } from '../store/folders.ts'

/*
 * A folder as it was before a drawer’s turn. Git keeps it under a ref; where there is no git, or it
 * fails, the sources are copied, so that a draw can always be undone.
 */

const COPIED = ['src', 'design.json']

/** Keeps the folder; answers the commit that holds it, undefined when it was copied. */
export function keepFolder(dir: string, turn: string): string | undefined {
  if (hasGit() && isRepo(dir)) {
    try {
      return keepAsIs(dir, beforeRef(turn))
    } catch (error) {
      design().e.log('design: the folder wasn’t kept before the draw', error)
    }
  }
  copyInto(copyOf(turn), dir)
  return undefined
}

function copyInto(copy: string, dir: string) {
  try {
    mkdirSync(copy, { recursive: true })
    for (const path of COPIED) {
      if (!existsSync(join(dir, path))) continue
      cpSync(join(dir, path), join(copy, path), {
        recursive: true,
        verbatimSymlinks: true,
        // Large files are told apart by theirs.
        preserveTimestamps: true,
      })
    }
  } catch (error) {
    rmSync(copy, { recursive: true, force: true })
    throw notKept(error)
  }
}

/** Nobody draws over what can’t be brought back. */
export function notKept(error: unknown) {
  return new TessaryError('The design can’t be kept as it is, so nothing was drawn.', {
    detail: messageOf(error),
    fix: 'See that the disk has room, and that Design may read the design’s files.',
  })
}

/**
 * Puts paths back as they were before the turn. Those in `made` weren’t there and go; without it, all
 * that weren’t kept.
 */
export function putBack(
  dir: string,
  turn: string,
  { paths, made, before }: { paths: string[]; made?: ReadonlySet<string>; before?: string },
) {
  if (paths.length === 0) return
  keepMeanwhile(dir, turn)
  const copy = copyOf(turn)
  if (existsSync(copy)) for (const path of paths) putCopyBack(dir, copy, path, made)
  else restore(dir, paths, made && new Set(made), before ?? beforeRef(turn))
  if (!existsSync(join(dir, 'design.json'))) return
  syncDesign(dir)
  tidy(dir)
}

/**
 * What the person wrote there during the turn looks like the drawer’s, and goes with it: for a day
 * git has the folder as it was until then.
 */
function keepMeanwhile(dir: string, turn: string) {
  if (!hasGit() || !isRepo(dir)) return
  const { e } = design()
  const ref = beforeRef(`${turn}-undone-${Ids.hex(2)}`)
  try {
    if (keepAsIs(dir, ref) === head(dir)) return
    e.log(`design: ${basename(dir)}: what a draw left is put back; git has it for a day, as ${ref}`)
  } catch (error) {
    e.log('design: what a draw left wasn’t kept before it was put back', error)
  }
}

function putCopyBack(dir: string, copy: string, path: string, made?: ReadonlySet<string>) {
  const backup = join(copy, path)
  const isNew = made ? made.has(path) : COPIED.some((top) => within(path, top))
  if (!existsSync(backup)) {
    if (isNew) removeIn(dir, path)
    return
  }
  makeFolders(dir, dirname(path))
  removeIn(dir, path)
  cpSync(backup, join(dir, path), { verbatimSymlinks: true })
}

/** A drawer may have put a link to elsewhere in a folder’s place: nothing is written through it. */
function makeFolders(dir: string, path: string) {
  let folder = dir
  for (const name of path.split('/')) {
    folder = join(folder, name)
    if (!lstatSync(folder, { throwIfNoEntry: false })?.isDirectory()) {
      rmSync(folder, { force: true })
      mkdirSync(folder)
    }
  }
}

/** Sources that differ from what was kept, new and removed ones included. */
export function changedSinceKept(dir: string, turn: string, before?: string): string[] {
  if (!before && !existsSync(copyOf(turn))) return []
  const changed = before
    ? changedFrom(dir, before)
    : changedBetween(snapshot(copyOf(turn)), snapshot(dir))
  return changed.filter((path) => path.startsWith('src/'))
}

/** Lets go of what was kept. */
export function dropKept(dir: string, turn: string) {
  dropBefore(dir, beforeRef(turn))
  rmSync(copyOf(turn), { recursive: true, force: true })
}

function copyOf(turn: string) {
  return join(cacheRoot(), 'before', turn)
}
