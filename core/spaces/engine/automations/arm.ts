import type { SpaceAutomation } from '#packages/spaces'
import { notHereYet } from '../not-here-yet.ts'

/** Has it start on its own, where its record lets it. */
export function arm(_record: SpaceAutomation): void {
  notHereYet('arm')
}

export function disarm(_record: Pick<SpaceAutomation, 'id'>): void {
  notHereYet('disarm')
}

export function isArmed(_record: Pick<SpaceAutomation, 'id'>): boolean {
  return notHereYet('isArmed')
}
