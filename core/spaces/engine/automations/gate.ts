import type { Gate } from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import { notHereYet } from '../not-here-yet.ts'

/** The gate of Spaces’ programs; one for each engine. */
export function gate(): Gate<SpaceAutomation> {
  return notHereYet('gate')
}
