import { basename } from 'node:path'
import { isRecord } from '#packages/contracts'
import { apps } from '../bound.ts'
import type { MineRow } from '../types/mine.ts'
import { MAKE } from './worker.ts'

/** The person sees that a turn failed, and the rail needn’t tell it any more. */
export function markSeen({ id, path }: MineRow) {
  const { runs, events } = apps().e
  // As it was called when the turn began.
  const ids = [id, basename(path)]
  const failed = runs.unseenFailures().filter((run) => {
    const input = run.function === MAKE ? runs.get(run.id)?.input : undefined
    return isRecord(input) && ids.includes(String(input.id))
  })
  for (const run of failed) runs.update(run.id, { seen: true })
  if (failed.length > 0) events.emit({ kind: 'signals' })
}
