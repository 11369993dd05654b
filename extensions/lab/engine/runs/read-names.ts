import { isAbsolute, join, relative, sep } from 'node:path'
import { within } from '#packages/os'
import { realOf } from '../places/paths.ts'

const SHELVES = ['models', 'data', 'tools']

/**
 * The files that a run read, by name: a path of the place, or "shelf:models/…". What lies elsewhere has
 * none.
 */
export function readNames(pile: string, root: string, paths: string[]): string[] {
  const [realPile, realRoot] = [realOf(pile) ?? pile, realOf(root) ?? root]
  const names = paths.flatMap(
    (path) =>
      readName(pile, root, path) ?? readName(realPile, realRoot, realOf(path) ?? path) ?? [],
  )
  return [...new Set(names)].sort()
}

function readName(pile: string, root: string, path: string): string | undefined {
  if (!isAbsolute(path)) return undefined
  const own = pathIn(pile, path)
  if (own) return own
  for (const shelf of SHELVES) {
    const way = pathIn(join(root, shelf), path)
    if (way) return `shelf:${shelf}/${way}`
  }
  return undefined
}

function pathIn(folder: string, path: string): string {
  return within(path, folder) ? relative(folder, path).replaceAll(sep, '/') : ''
}
