import { notHereYet } from '../not-here-yet.ts'
import type { SpaceOffer } from '../types.ts'

/** What a space keeps of a read function’s answer; without an offer, in the plainest words. */
export function textOf(
  _offer: SpaceOffer | undefined,
  _data: unknown,
  _summary?: string,
): { title?: string; text: string } {
  return notHereYet('textOf')
}
