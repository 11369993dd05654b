import type { Card } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'
import type { OriginView } from '../types.ts'

/** `picked`: what the window chose on the card. Throws 404 and 409. */
export function itemPressed(
  _id: string,
  _press: string,
  _picked?: unknown,
): Promise<{ card: Card; view: OriginView | undefined }> {
  return notHereYet('itemPressed')
}
