import { notHereYet } from '../not-here-yet.ts'
import type { OriginChip } from '../types.ts'

export function chipOf(_service: string, _placeId: string): OriginChip {
  return notHereYet('chipOf')
}
