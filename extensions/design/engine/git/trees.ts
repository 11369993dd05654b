import {
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { basename, dirname, join, relative, sep } from 'node:path'
import { Clock } from '#packages/store'
import { git, splitAtNul, tryGit } from './git.ts'
import { inOwnIndex, readWithout } from './own-index.ts'

/** Written last: a folder without it was cut off half-way. */
export const DONE = '.done'

/** A draw shows the last version all the time; the others are there for whoever looks back. */
const MOST = 3

const COMMIT = /^[0-9a-f]{40,}$/

/**
 * The files of one commit, taken out once; answers `out`, a folder named by the commit among those
 * of others. They are only to be read: assets that two versions share are one file on disk. The
 * three last asked for stay.
 */
export function treeAt(dir: string, commit: string, out: string): string {
  const done = join(out, DONE)
  if (existsSync(done)) {
    const now = new Date(Clock.now())
    utimesSync(done, now, now)
    return out
  }
  rmSync(out, { recursive: true, force: true })
  mkdirSync(out, { recursive: true })
  const [newest] = treesBeside(out)
  const linked = newest ? linkAssets(dir, commit, newest, out) : []
  inOwnIndex(dir, 'empty', (env) => {
    readWithout(dir, commit, linked, env)
    git(dir, ['checkout-index', '-a', '-q', `--prefix=${out}/`], { env })
  })
  writeFileSync(done, '')
  for (const old of treesBeside(out).slice(MOST - 1)) rmSync(old, { recursive: true, force: true })
  return out
}

/** The finished ones, those asked for last first. */
function treesBeside(out: string): string[] {
  const all = dirname(out)
  return readdirSync(all)
    .filter((name) => COMMIT.test(name) && name !== basename(out))
    .flatMap((name) => {
      const marker = statSync(join(all, name, DONE), { throwIfNoEntry: false })
      return marker ? [{ path: join(all, name), used: marker.mtimeMs }] : []
    })
    .sort((a, b) => b.used - a.used)
    .map(({ path }) => path)
}

/** Takes the assets that are the same in another version from that one’s folder; answers them. */
function linkAssets(dir: string, commit: string, other: string, out: string): string[] {
  const range = ['--name-only', '--no-renames', '-z', basename(other), commit]
  const differing = tryGit(dir, ['diff-tree', '-r', ...range, '--', 'assets'])
  const assets = join(other, 'assets')
  if (differing === undefined || !existsSync(assets)) return []
  const changed = new Set(splitAtNul(differing))
  const linked: string[] = []
  for (const entry of readdirSync(assets, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue
    const file = join(entry.parentPath, entry.name)
    const path = relative(other, file).split(sep).join('/')
    if (changed.has(path)) continue
    mkdirSync(dirname(join(out, path)), { recursive: true })
    try {
      linkSync(file, join(out, path))
    } catch {
      // Not every disk has links: git writes the file.
      break
    }
    linked.push(path)
  }
  return linked
}
