import type { SpaceAutomation } from '#packages/spaces'
import { notHereYet } from '../not-here-yet.ts'

/** Throws a 404. */
export function findRecord(_space: string, _name: string): SpaceAutomation {
  return notHereYet('findRecord')
}

/** One in the trash too. */
export function recordOf(_id: string): SpaceAutomation | undefined {
  return notHereYet('recordOf')
}

/** Those that aren’t in the trash, by name. */
export function recordsOf(_space: string): SpaceAutomation[] {
  return notHereYet('recordsOf')
}

export function putRecord(_record: SpaceAutomation): SpaceAutomation {
  return notHereYet('putRecord')
}
