import { notBuilt } from '../../not-built.ts'
import type { LabAutomation } from '../../types/automations.ts'

/** Has its clock start it, where it has one and is on. */
export function arm(record: LabAutomation) {
  notBuilt('an automation’s clock', record)
}

export function disarm(record: Pick<LabAutomation, 'id'>) {
  notBuilt('an automation’s clock', record)
}

/** Acts when the clock is due; one that was missed several times acts once. */
export async function tick(id: string): Promise<void> {
  return notBuilt('an automation’s clock', id)
}
