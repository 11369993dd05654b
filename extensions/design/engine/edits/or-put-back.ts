import {
  copyFileSync,
  linkSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readlinkSync,
  renameSync,
  rmSync,
  symlinkSync,
} from 'node:fs'
import { dirname, join, relative, sep } from 'node:path'
import { Ids } from '#packages/store'
import { tidy } from '../scaffold/tidy.ts'
import { design } from '../store/design.ts'

/** Where an edit may add files. */
const GROWING = ['icons', 'fonts', 'assets']
/** Design’s own files, which nearly every edit writes. */
const HELD = [
  'design.json',
  'src/tokens.css',
  'src/main.tsx',
  'src/icons.tsx',
  'src/fonts.css',
  'src/target.css',
]

/**
 * Has work change a design’s files without waiting. When it throws, they are as they were: new ones
 * go, and the old ones come back. `touches` are the files, or folders of them, that it replaces or
 * removes beside Design’s own. Only these are held, as links: git and every kept digest look anew
 * at a file that was linked.
 */
export function orPutBack<Result>(
  dir: string,
  touches: readonly string[],
  work: () => Result,
): Result {
  const old = [...HELD, ...touches]
  const allPaths = () => new Set([...old, ...GROWING].flatMap((place) => filesUnder(dir, place)))
  const were = allPaths()
  const paths = new Set(old.flatMap((place) => filesUnder(dir, place)))
  const holdDir = join(dir, '.design', `held-${Ids.hex(4)}`)
  try {
    for (const path of paths) hold(join(dir, path), join(holdDir, path))
  } catch (error) {
    rmSync(holdDir, { recursive: true, force: true })
    throw error
  }
  let result: Result
  try {
    result = work()
  } catch (error) {
    for (const path of allPaths()) if (!were.has(path)) rmSync(join(dir, path))
    for (const path of paths) moveBack(join(holdDir, path), join(dir, path))
    // Not before: a file that couldn’t be put back is only there.
    rmSync(holdDir, { recursive: true, force: true })
    tidyAgain(dir)
    throw error
  }
  rmSync(holdDir, { recursive: true, force: true })
  return result
}

/** A shipped font may have gone with the last text that named it. */
function tidyAgain(dir: string) {
  try {
    tidy(dir)
  } catch (error) {
    design().e.log('design: the files of a refused edit weren’t tidied', error)
  }
}

/** The file itself, or all files below a folder; none when it isn’t there. */
function filesUnder(dir: string, place: string): string[] {
  const stat = lstatSync(join(dir, place), { throwIfNoEntry: false })
  if (!stat?.isDirectory()) return stat ? [place] : []
  return readdirSync(join(dir, place), { recursive: true, withFileTypes: true })
    .filter((entry) => !entry.isDirectory())
    .map(({ parentPath, name }) => relative(dir, join(parentPath, name)).split(sep).join('/'))
}

function hold(file: string, twin: string) {
  mkdirSync(dirname(twin), { recursive: true })
  if (lstatSync(file).isSymbolicLink()) {
    symlinkSync(readlinkSync(file), twin)
    return
  }
  try {
    linkSync(file, twin)
  } catch {
    // Not every disk has links.
    copyFileSync(file, twin)
  }
}

function moveBack(twin: string, file: string) {
  const there = lstatSync(file, { throwIfNoEntry: false })
  if (there?.ino === lstatSync(twin).ino) return
  mkdirSync(dirname(file), { recursive: true })
  renameSync(twin, file)
}
