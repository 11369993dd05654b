import type { GateLook } from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import { notHereYet } from '../not-here-yet.ts'
import type { AutomationValues, AutomationView } from '../types.ts'

export function automationOf(_look: GateLook<SpaceAutomation>): AutomationView {
  return notHereYet('automationOf')
}

/** Those that aren’t in the trash, by name. */
export function automationsOf(_space: string): AutomationView[] {
  return notHereYet('automationsOf')
}

export function valuesOf(_space: string, _name: string): AutomationValues {
  return notHereYet('valuesOf')
}
