import { notHereYet } from '../not-here-yet.ts'
import type { SpaceOffer } from '../types.ts'

/** What the offer’s read function is given for an address. */
export function inputOf(_offer: SpaceOffer, _address: string): Record<string, unknown> {
  return notHereYet('inputOf')
}
