import { join } from 'node:path'
import { perEngine } from '#packages/engine'
import { placesDir } from '../../places/folders.ts'
import { pileOf } from '../../places/place-records.ts'
import { lab } from '../../state/lab.ts'
import { liveTurns } from '../../state/live-turns.ts'
import { ownRun } from '../own-run.ts'

/** The last writes of a turn may be looked at when it has just ended. */
const LATE_MS = 1_000

/** When a turn that an automation began was last at work, by the experiment. */
const lastWork = perEngine(() => new Map<string, number>())

/**
 * Written in an experiment’s place by a turn that an automation began, also when the place got its name at
 * the turn’s end: an automation that hears of all files would begin one turn after another.
 */
export function isOfOwnTurn(file: string, changed: number): boolean {
  const { root } = lab()
  if (!file.startsWith(join(placesDir(root), '/'))) return false
  const turns = lastWork()
  for (const { experiment, run } of liveTurns()) {
    if (ownRun(run)) turns.set(experiment, Date.now())
  }
  return [...turns].some(
    ([experiment, last]) =>
      changed <= last + LATE_MS && file.startsWith(join(pileOf(root, experiment), '/')),
  )
}
