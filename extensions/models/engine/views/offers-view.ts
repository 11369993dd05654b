import { notHereYet } from '../not-here-yet.ts'
import type { OffersView } from '../types.ts'

/** Undefined for a connection that the person hasn’t. */
export async function offersView(
  _id: string,
  _options?: { fresh?: boolean },
): Promise<OffersView | undefined> {
  return notHereYet('offersView')
}
