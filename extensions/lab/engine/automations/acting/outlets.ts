import type { Outlets } from '#packages/workflow'
import { notBuilt } from '../../not-built.ts'
import type { LabAutomation } from '../../types/automations.ts'

/** Where an automation’s run puts what it has: a drawer, and the person’s Notifications. */
export function outletsOf(record: LabAutomation): Outlets {
  return notBuilt('where an automation puts things', record)
}

/** Where the window shows an automation. */
export function automationLink(id: string): string {
  return `#/lab/automations/${encodeURIComponent(id)}`
}
