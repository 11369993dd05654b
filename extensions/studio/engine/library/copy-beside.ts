import { constants } from 'node:fs'
import { copyFile, glob, rm, stat, utimes } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { perEngine } from '#packages/engine'
import { Ids } from '#packages/store'
import { studio } from '../state/studio.ts'

/** Copies that a crash cut off go before the first of this engine’s is made. */
const leftoversGone = perEngine(removeLeftovers)

/**
 * Copies a file, with its times, beside the place that it is for, and gives the copy’s path. A rename
 * makes it whole there; until then a scan passes over it. Where the file system can, nothing is copied
 * until one of the two changes.
 */
export async function copyBeside(file: string, place: string): Promise<string> {
  await leftoversGone()
  const copy = join(dirname(place), `part-${Ids.hex(4)}.part`)
  try {
    const { atime, mtime } = await stat(file)
    await copyFile(file, copy, constants.COPYFILE_FICLONE)
    await utimes(copy, atime, mtime)
    return copy
  } catch (error) {
    await rm(copy, { force: true })
    throw error
  }
}

/** Whether a rename failed since the two places lie on different disks. */
export function isOtherDisk(error: unknown): boolean {
  return (error as NodeJS.ErrnoException).code === 'EXDEV'
}

async function removeLeftovers() {
  const { e, dirs } = studio()
  try {
    for await (const copy of glob('{Library,Trash}/*/*/part-*.part', { cwd: dirs.studio })) {
      await rm(join(dirs.studio, copy), { force: true })
    }
  } catch (error) {
    e.log('studio: copies that were cut off are still there', error)
  }
}
