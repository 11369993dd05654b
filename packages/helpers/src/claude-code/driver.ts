import { driverNotHereYet } from '../driver-not-here-yet.ts'
import type { DriverOptions, HelperDriver } from '../types.ts'

/** Claude Code’s driver, one for each engine: what it learns of a program lives as long. */
export function claudeCode(_options: DriverOptions): HelperDriver {
  return driverNotHereYet('claude-code', 'Claude Code')
}
