import { notBuilt } from '../../not-built.ts'
import type { AutomationRow, LabAutomation } from '../../types/automations.ts'

export function automationRows(): AutomationRow[] {
  return notBuilt('the automations in a list')
}

export function automationRow(record: LabAutomation): AutomationRow {
  return notBuilt('an automation in a list', record)
}
