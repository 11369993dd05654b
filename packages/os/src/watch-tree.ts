import { type FSWatcher, lstatSync, readdirSync, watch } from 'node:fs'
import { join } from 'node:path'

/** Takes a changed path from the watched folder; null when the system doesn’t say which. */
type Heard = (path: string | null) => void
type Failed = (error: unknown) => void

/**
 * Watches a folder and all below it, but follows no links; gives what ends that. Where each folder
 * takes a watch of its own, those that `skip` takes get none.
 */
export function watchTree(
  root: string,
  heard: Heard,
  failed: Failed,
  skip: (path: string) => boolean,
): () => void {
  if (!['darwin', 'win32'].includes(process.platform)) {
    return watchEachFolder(root, heard, failed, skip)
  }
  const options = { recursive: true, persistent: false }
  const watcher = watch(root, options, (_, path) => heard(path)).on('error', failed)
  return () => watcher.close()
}

/**
 * Where the system can’t watch a tree at once, Node’s `recursive` watches each folder, as this
 * does. But at a folder that may not be read, a link to itself or one folder too many it throws
 * where nobody can catch it, and whoever writes below the root could end the engine.
 */
function watchEachFolder(
  root: string,
  heard: Heard,
  failed: Failed,
  skip: (path: string) => boolean,
) {
  /** By the folders’ paths from the root, which is "". */
  const watchers = new Map<string, FSWatcher>()

  /** One folder that can’t be watched must not keep the others from it. */
  function enter(folder: string, found: Heard) {
    const path = join(root, folder)
    try {
      const watcher = watch(path, { persistent: false }, (event, name) => {
        if (name === null) heard(null)
        else follow(join(folder, name), event)
      })
      watchers.set(folder, watcher.on('error', failed))
      for (const entry of readdirSync(path, { withFileTypes: true })) {
        const below = join(folder, entry.name)
        found(below)
        if (entry.isDirectory() && !skip(below)) enter(below, found)
      }
    } catch (error) {
      // It may be gone already.
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') failed(error)
    }
  }

  function leave(folder: string) {
    if (!watchers.has(folder)) return
    for (const [path, watcher] of watchers) {
      if (path !== folder && !path.startsWith(`${folder}/`)) continue
      watcher.close()
      watchers.delete(path)
    }
  }

  /** “rename” stands for all that comes, goes or is replaced. */
  function follow(path: string, event: string) {
    heard(path)
    if (event !== 'rename') return
    leave(path)
    // What was written into a new folder before it was watched has changed too.
    if (!skip(path) && isFolder(join(root, path))) enter(path, heard)
  }

  enter('', () => {})
  return () => {
    for (const watcher of watchers.values()) watcher.close()
  }
}

function isFolder(path: string) {
  try {
    return lstatSync(path).isDirectory()
  } catch {
    return false
  }
}
