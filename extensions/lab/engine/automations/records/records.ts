import type { DecidedParts } from '#packages/programs'
import type { Files } from '#packages/store'
import { notBuilt } from '../../not-built.ts'
import type { LabAutomation } from '../../types/automations.ts'

/** What the person decided, outside the folders, so that no file there can approve anything. */
export function decided(): DecidedParts<LabAutomation> {
  return notBuilt('what the person decided of automations')
}

/** Every automation, the first made first. */
export function automations(): LabAutomation[] {
  return notBuilt('the automations')
}

/** Undefined once it is gone. */
export function automationWith(id: string): LabAutomation | undefined {
  return notBuilt('an automation', id)
}

/** Throws 404. */
export function findAutomation(id: string): LabAutomation {
  return notBuilt('an automation', id)
}

export function putAutomation(record: LabAutomation): LabAutomation {
  return notBuilt('keeping an automation', record)
}

export function folderOf(record: Pick<LabAutomation, 'name'>): Files {
  return notBuilt('an automation’s folder', record)
}
