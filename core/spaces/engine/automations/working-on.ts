import { notHereYet } from '../not-here-yet.ts'
import type { WorkingTask } from '../types.ts'

/** The app’s open work at these places in the window, or below them. */
export function workingOn(_places: string[]): WorkingTask[] {
  return notHereYet('workingOn')
}
