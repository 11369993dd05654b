import { constants, copyFileSync, linkSync } from 'node:fs'

/**
 * Has a model’s file lie at `place` too, as it is at this moment: a new version comes under its name as
 * another file. To read a large one would hold up the engine, and many at once fill its memory.
 */
export function takeFile(path: string, place: string) {
  try {
    linkSync(path, place)
  } catch {
    // On another disk, or on one without links.
    copyFileSync(path, place, constants.COPYFILE_FICLONE)
  }
}
