import type { Origin } from '#packages/contracts'
import type { SpaceAutomation } from '#packages/spaces'
import { notHereYet } from '../not-here-yet.ts'
import type { AutomationRun } from '../types.ts'

export interface ExecuteOptions {
  /** A try: whatever would change something is held back. */
  check: boolean
  by: AutomationRun['by']
  origin: Origin
  /** What started it, in words. */
  start?: string
  items?: unknown[]
  /** The run it belongs to. */
  parent?: string
}

/** Runs it once, to its end. Throws only when nothing was started. */
export async function execute(
  _record: SpaceAutomation,
  _options: ExecuteOptions,
): Promise<AutomationRun> {
  return notHereYet('execute')
}
