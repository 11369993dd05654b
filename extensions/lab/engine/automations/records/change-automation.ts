import { notBuilt } from '../../not-built.ts'
import type { LabAutomation } from '../../types/automations.ts'

/** A new one from the person’s words: off, without a program yet. */
export function makeAutomation(want: string): LabAutomation {
  return notBuilt('a new automation', want)
}

export function renameAutomation(id: string, title: string): LabAutomation {
  return notBuilt('renaming an automation', id, title)
}

/** Stops what goes of it, and throws it away with all that it keeps. */
export function removeAutomation(id: string) {
  notBuilt('removing an automation', id)
}
