import { existsSync, realpathSync } from 'node:fs'
import { join, relative } from 'node:path'
import { within } from '#packages/os'
import { diskFiles } from './disk-files.ts'
import { keyed } from './keyed.ts'
import { pathsOf } from './paths.ts'

/** The work folders that the home has used, the latest last; absent while that was always its own. */
const FILE = 'work-folders.json'
const MOST = 20

/**
 * Where paths of a former work folder lead, at the first start in another one; undefined at any
 * other. Apps’ own folders move along by themselves, but a path that the person gave stays as it was.
 */
export function movedWork(
  home: string,
  work: string,
): ((path: string) => string | undefined) | undefined {
  const folders = keyed(diskFiles(home), FILE)
  const used = [folders.get<unknown>('used', [])].flat().filter((one) => typeof one === 'string')
  const usual = pathsOf(home).work
  if ((used.at(-1) ?? usual) === work) return undefined
  // Paths are kept with their links resolved, or as they were typed.
  const current = [...new Set([realPath(work), work])]
  const others = used.filter((one) => !current.includes(one))
  folders.set('used', [...others, ...current].slice(-MOST))
  const former = [usual, pathsOf(realPath(home)).work, ...others]
  return (path) => {
    if (existsSync(path)) return undefined
    const root = former.find((one) => within(path, one))
    const place = root && join(work, relative(root, path))
    return place && existsSync(place) ? place : undefined
  }
}

function realPath(folder: string): string {
  try {
    return realpathSync(folder)
  } catch {
    return folder
  }
}
