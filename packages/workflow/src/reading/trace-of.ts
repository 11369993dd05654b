import { notHereYet } from '../not-here-yet.ts'
import type { ReadFrom, RunReading, WorkflowRun } from '../types.ts'

/** A run as a screen shows it, while it runs too. */
export function traceOf(_row: WorkflowRun, _from: ReadFrom): RunReading {
  return notHereYet('traceOf')
}
