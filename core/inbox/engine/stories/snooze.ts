import { notHereYet } from '../not-here-yet.ts'
import type { SnoozeChoice } from '../types.ts'

/** `when` is a time, "later-today", "tomorrow", "next-week" or a day ("2026-10-01"). Throws 400. */
export function snoozeUntil(_when: number | string, _now: number): number {
  return notHereYet('snoozeUntil')
}

export function untilWords(_time: number, _now: number): string {
  return notHereYet('untilWords')
}

export function snoozeChoices(_now: number): SnoozeChoice[] {
  return notHereYet('snoozeChoices')
}
