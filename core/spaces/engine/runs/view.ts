import { notHereYet } from '../not-here-yet.ts'
import type { AutomationRun, RunView } from '../types.ts'

/** With its steps unless told otherwise. */
export function runView(_run: AutomationRun, _steps = true): RunView {
  return notHereYet('runView')
}

/** Newest first, 20 unless told otherwise; tries only with `checks`. */
export function runsOf(
  _space: string,
  _name: string,
  _options?: { checks?: boolean; before?: number; limit?: number },
): { runs: RunView[]; more: boolean } {
  return notHereYet('runsOf')
}

/** One run with its steps; throws a 404. */
export function runTrace(_space: string, _name: string, _run: string): RunView {
  return notHereYet('runTrace')
}
