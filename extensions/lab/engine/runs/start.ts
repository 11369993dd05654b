import { lab } from '../state/lab.ts'
import { leftBehind } from './left-behind.ts'
import { stopAllNow } from './live-runs.ts'

/** Ends the runs that a quit or crash left marked as running. */
export async function startRuns() {
  if (!lab().e.store.memory) await leftBehind()
}

/** Stops all runs at once. */
export function stopRuns() {
  stopAllNow('quit')
}
