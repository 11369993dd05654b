import type { Offerer } from '#packages/spaces'
import { spaces } from '../bound.ts'

/** All who offer something: the connected ones first, in the order they were connected. */
export function offerersInOrder(): Offerer[] {
  const { e } = spaces()
  const connected = e.connected()
  const placeOf = ({ id }: Offerer) => {
    const place = connected.indexOf(id)
    return place === -1 ? connected.length : place
  }
  return e.spaces.offers
    .list()
    .filter(({ offers }) => offers.length > 0)
    .sort((one, other) => placeOf(one) - placeOf(other))
}
