import type { AutomationHost } from '#packages/programs'
import { notBuilt } from '../not-built.ts'
import type { LabAutomation } from '../types/automations.ts'

/** The Lab as a host of automations. */
export function host(): AutomationHost<LabAutomation> {
  return notBuilt('the Lab’s automations')
}
