import type { Declaration } from '#packages/engine'
import { apps } from '../bound.ts'
import { diffOf } from '../changes/diff-of.ts'
import { foldInto } from '../changes/fold-into.ts'
import { seenOf } from '../changes/seen-of.ts'
import { mineOf } from '../mine/mine.ts'
import type { Seen } from '../types/seen.ts'
import type { LiveTurn } from './live-turns.ts'
import { changedThread } from './milestones.ts'
import { changeRecord, recordIn } from './record.ts'

/**
 * Takes in the folder as a turn finds it. What the person changed by hand since the last turn so
 * becomes no line of this one.
 */
export function takeIn(turn: LiveTurn): Promise<Seen> {
  return turn.reads(async () => {
    const row = mineOf().at(turn.folder)
    const folderNow = await seenNow(turn.folder, row && mineOf().manifest(row.id))
    changeRecord(turn.folder, (record) => {
      record.seen = folderNow
    })
    return folderNow
  })
}

/** Adds to the thread what a read of the folder shows otherwise than the one before it. */
export function takeRead(turn: LiveTurn, declared: Declaration): Promise<void> {
  return turn.reads(async () => {
    const { folder, n } = turn
    const after = await seenNow(folder, declared.ok ? declared.manifest : undefined)
    const now = apps().e.store.now()
    let changes = 0
    changeRecord(folder, (record) => {
      const lines = diffOf(record.seen, after, now, n)
      record.seen = after
      record.milestones = foldInto(record.milestones, lines, n)
      changes = lines.length
    })
    if (changes > 0) changedThread(turn)
  })
}

function seenNow(folder: string, manifest: Parameters<typeof seenOf>[0]['manifest']) {
  const row = mineOf().at(folder)
  const view = row && mineOf().get(row.id)
  return seenOf({ folder, manifest, view, before: recordIn(folder).seen })
}
