import { constants, readlinkSync } from 'node:fs'
import { type FileHandle, lstat, open, realpath, rm } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'

/*
 * An agent’s commands run behind a wall; the engine, which opens files for the agent, doesn’t. What
 * a command left running can put a link in a file’s place at any moment, so a path that was checked
 * proves nothing: the open file is asked where it lies.
 */

const onLinux = process.platform === 'linux'

/** Tells by its path whether a file may be used, as `ctx.inside` and `ctx.readable` do. */
export type Allows = (path: string) => string | undefined

/** Undefined for a file that isn’t allowed. The caller closes it. */
export async function openAllowed(
  path: string,
  allows: Allows,
  flags = constants.O_RDONLY,
): Promise<FileHandle | undefined> {
  if (allows(path) === undefined) return undefined
  // A pipe would hold up one of the few threads that all files are read on.
  const file = await open(path, flags | constants.O_NONBLOCK)
  try {
    const place = await openedPlace(file, path)
    if (place !== undefined && allows(place) !== undefined) return file
  } catch (error) {
    await file.close()
    throw error
  }
  await file.close()
  return undefined
}

/** Writes the whole file, new or replaced; false for one that isn’t allowed. */
export async function writeAllowed(
  path: string,
  allows: Allows,
  content: string | Uint8Array,
): Promise<boolean> {
  const file = await openAllowed(path, allows, constants.O_WRONLY | constants.O_CREAT)
  if (!file) return false
  try {
    await file.truncate()
    await file.writeFile(content)
    return true
  } finally {
    await file.close()
  }
}

/** Removes the file; false for one that isn’t allowed. */
export async function removeAllowed(path: string, allows: Allows): Promise<boolean> {
  if (allows(path) === undefined) return false
  const folder = await openAllowed(dirname(path), allows)
  if (!folder) return false
  try {
    // By its path the folder could be another one by now.
    await rm(onLinux ? join(pathOf(folder), basename(path)) : path)
    return true
  } finally {
    await folder.close()
  }
}

/** Leads to the open file itself. */
const pathOf = ({ fd }: FileHandle) => `/proc/self/fd/${fd}`

/** Only Linux tells it of the open file itself. */
async function openedPlace(file: FileHandle, path: string): Promise<string | undefined> {
  if (onLinux) return readlinkSync(pathOf(file))
  const place = await realpath(path)
  const [opened, there] = await Promise.all([file.stat(), lstat(place)])
  return opened.ino === there.ino ? place : undefined
}
