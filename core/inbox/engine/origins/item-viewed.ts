import { notHereYet } from '../not-here-yet.ts'
import type { KeptRead, OriginView } from '../types.ts'

/** `fresh`: ask the origin again, whatever is kept. */
export function itemViewed(_id: string, _fresh?: boolean): Promise<OriginView | undefined> {
  return notHereYet('itemViewed')
}

/** What an origin said of the item, while that is young. */
export function keptRead(_id: string, _now: number): KeptRead | undefined {
  return notHereYet('keptRead')
}
