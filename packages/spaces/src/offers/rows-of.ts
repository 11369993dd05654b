import { notHereYet } from '../not-here-yet.ts'
import type { OfferRow, SpaceOffer } from '../types.ts'

/** The rows to pick from in a list function’s answer. */
export function rowsOf(_offer: SpaceOffer, _data: unknown): OfferRow[] {
  return notHereYet('rowsOf')
}
