import { notHereYet } from '../not-here-yet.ts'
import type { ClockRule } from '../types.ts'

/** "15m", "1d 08:00", "weekdays 08:00"; undefined for anything else. */
export function clockOf(_every: string): ClockRule | undefined {
  return notHereYet('clockOf')
}

/** The first time after `after` at which it is due. */
export function nextAt(_clock: ClockRule, _after: number): number {
  return notHereYet('nextAt')
}

export function clockWords(_every: string): string {
  return notHereYet('clockWords')
}
