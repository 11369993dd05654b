import { notHereYet } from '../not-here-yet.ts'
import type { SessionRead, SessionView, StepItem } from '../types.ts'

/** The items from a position on, each cut as the screen first shows it. */
export function readOf(_view: SessionView, _after = 0): SessionRead {
  return notHereYet('readOf')
}

/** One step, whole. */
export function stepOf(_view: SessionView | null, _step: string): StepItem | null {
  return notHereYet('stepOf')
}
