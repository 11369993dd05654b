import type { SpaceAutomation } from '#packages/spaces'
import { notHereYet } from '../not-here-yet.ts'
import type { AutomationRun, WouldLine } from '../types.ts'

/** The person’s own run. Without `wait` the record is of a run that has only begun. */
export async function runOnce(
  _space: string,
  _name: string,
  _options?: { parent?: string; wait?: boolean },
): Promise<{ record: SpaceAutomation; run: AutomationRun }> {
  return notHereYet('runOnce')
}

/** A try, told in the automation’s thread. */
export async function checkRun(
  _space: string,
  _name: string,
  _options?: { parent?: string },
): Promise<{ run: AutomationRun; line: string; would: WouldLine[] }> {
  return notHereYet('checkRun')
}
