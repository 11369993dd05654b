import type { ProgramTrigger } from '#packages/programs'
import { notHereYet } from '../not-here-yet.ts'

/** Throws a 400 for a trigger that can’t be armed. */
export function checkTrigger(_trigger: ProgramTrigger | null): void {
  notHereYet('checkTrigger')
}

/** "By hand" without one. */
export function triggerWords(_space: string, _trigger: ProgramTrigger | null): string {
  return notHereYet('triggerWords')
}
