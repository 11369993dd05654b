import { present } from '#packages/contracts'
import { placeOf } from '../places/places.ts'
import { serviceName } from '../shared.ts'
import type { OriginChip } from '../types.ts'

export function chipOf(service: string, placeId: string): OriginChip {
  const { account, place } = placeOf(placeId)
  const name = place === 'dm' ? 'Direct messages' : place || serviceName(service)
  return present({ source: service, name, account })
}
