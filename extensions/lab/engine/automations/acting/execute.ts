import type { AutomationRun } from '#packages/programs'
import { notBuilt } from '../../not-built.ts'
import type { ExecuteOptions, LabAutomation } from '../../types/automations.ts'

/** Runs its program once, to its end. Throws only when nothing was started. */
export async function execute(
  record: LabAutomation,
  options: ExecuteOptions,
): Promise<AutomationRun> {
  return notBuilt('running an automation', record, options)
}
