import { driverNotHereYet } from '../driver-not-here-yet.ts'
import type { DriverOptions, HelperDriver } from '../types.ts'

/** Codex’s driver, one for each engine: what it learns of a program lives as long. */
export function codex(_options: DriverOptions): HelperDriver {
  return driverNotHereYet('codex', 'Codex')
}
