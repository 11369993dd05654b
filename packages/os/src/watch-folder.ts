import { statSync } from 'node:fs'
import { sep } from 'node:path'
import { watchTree } from './watch-tree.ts'

const WAIT_MS = 250
/** In a folder that never rests, the caller is told all the same. */
const MOST_WAIT_MS = 5_000
const CHECK_MS = 1_000

interface WatchOptions {
  onError(error: unknown): void
  waitMs?: number
  mostWaitMs?: number
  skip?(path: string): boolean
}

/**
 * Tells of changes in a folder and all below it: once, when nothing has changed for 250 ms, with
 * the paths from the folder, parted by "/"; undefined means that anything may have changed. The
 * folder may be missing, and may go and come again. Gives what stops it.
 *
 * What `skip` takes, by its path from the folder, is neither entered nor told of nor waited for.
 *
 * It never throws: an error, also one of `changed`, goes to `onError`. It keeps no process
 * running.
 */
export function watchFolder(
  folder: string,
  changed: (paths: string[] | undefined) => unknown,
  { onError, waitMs = WAIT_MS, mostWaitMs = MOST_WAIT_MS, skip = () => false }: WatchOptions,
): () => void {
  let endWatch: (() => void) | undefined
  let watched: string | undefined
  /** What changed since the caller was last told; undefined stands for anything. */
  const paths = new Set<string | undefined>()
  let quiet: NodeJS.Timeout | undefined
  let since = 0

  function heard(given?: string | null) {
    const path = given?.replaceAll(sep, '/')
    if (path !== undefined && skip(path)) return
    paths.add(path)
    if (!quiet) {
      quiet = setTimeout(tell, waitMs).unref()
      since = performance.now()
    } else if (performance.now() - since < mostWaitMs) quiet.refresh()
  }

  function tell() {
    quiet = undefined
    const exactPaths = [...paths].filter((path) => path !== undefined)
    const changedPaths = paths.has(undefined) ? undefined : exactPaths
    paths.clear()
    new Promise((done) => done(changed(changedPaths))).catch(onError)
  }

  function watchAnew() {
    endWatch?.()
    endWatch = undefined
    watched = folderAt(folder)
    if (!watched) return
    let failed = false
    const fail = (error: unknown) => {
      // Where one folder can’t be watched, thousands may not.
      if (!failed) onError(error)
      failed = true
    }
    try {
      endWatch = watchTree(folder, heard, fail, skip)
    } catch (error) {
      fail(error)
    }
  }

  watchAnew()
  const check = setInterval(() => {
    if (folderAt(folder) === watched) return
    watchAnew()
    heard()
  }, CHECK_MS).unref()

  return () => {
    clearInterval(check)
    clearTimeout(quiet)
    endWatch?.()
  }
}

/** Tells the folder at the path from another that comes to lie there; undefined for none. */
function folderAt(path: string) {
  try {
    const { dev, ino, birthtimeMs } = statSync(path)
    return `${dev} ${ino} ${birthtimeMs}`
  } catch {
    return undefined
  }
}
