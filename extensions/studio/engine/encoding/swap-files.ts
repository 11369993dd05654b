import { renameSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { Ids } from '#packages/store'
import { copyBeside, isOtherDisk } from '../library/copy-beside.ts'

type Move = readonly [from: string, to: string]

interface Swap {
  /** What leaves its place, and where it goes. */
  old: Move
  /** What comes. */
  fresh: Move
  /** Writes down where they are. When it throws, both go back. */
  record(): void
  /** Called when all is done, with nothing waited for since. */
  done(): void
}

/** Puts one file away and another in place. A crash in between would leave the place empty. */
export async function swapFiles({ old, fresh, record, done }: Swap): Promise<void> {
  try {
    renameAll([old, fresh], record)
    return done()
  } catch (error) {
    if (!isOtherDisk(error)) throw error
  }

  // What a rename can’t bring to another disk is copied there first.
  const aside = join(dirname(old[0]), `part-${Ids.hex(4)}.part`)
  const copies: string[] = []
  try {
    const oldCopy = await copyBeside(...old)
    copies.push(oldCopy)
    const freshCopy = await copyBeside(...fresh)
    copies.push(freshCopy)
    // Copies that a crash leaves are deleted: the old file always has a name besides.
    const moves: Move[] = [
      [oldCopy, old[1]],
      [old[0], aside],
      [freshCopy, fresh[1]],
    ]
    renameAll(moves, record)
    copies.push(aside)
    done()
  } finally {
    for (const copy of copies) await rm(copy, { force: true })
  }
}

/** All or none. Waits for nothing. */
function renameAll(moves: Move[], record: () => void) {
  const done: Move[] = []
  try {
    for (const move of moves) {
      renameSync(...move)
      done.unshift(move)
    }
    record()
  } catch (error) {
    for (const [from, to] of done) renameSync(to, from)
    throw error
  }
}
