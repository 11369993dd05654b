import { notHereYet } from '../not-here-yet.ts'
import type { SpendingPage } from '../types.ts'

export async function spending(): Promise<SpendingPage> {
  return notHereYet('spending')
}

/** The amount above which a run is asked about, in dollars. */
export function setSpending(_line: number): void {
  notHereYet('setSpending')
}

/** To the cent; undefined for what is no amount of dollars. */
export function dollarsOf(_value: unknown): number | undefined {
  return notHereYet('dollarsOf')
}
