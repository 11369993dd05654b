import { notHereYet } from '../not-here-yet.ts'
import type { LookRow } from '../types.ts'

export function lookKey(_service: string, _account?: string): string {
  return notHereYet('lookKey')
}

/** `first`: the service’s first account, whose row may still stand under the service alone. */
export function lookOf(_service: string, _account?: string, _first?: boolean): LookRow | undefined {
  return notHereYet('lookOf')
}

/** The accounts whose history is still being read. */
export function pagingBack(): LookRow[] {
  return notHereYet('pagingBack')
}

/** When the last look ended. */
export function lastLook(): number | undefined {
  return notHereYet('lastLook')
}
