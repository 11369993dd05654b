import { notHereYet } from '../not-here-yet.ts'
import type { Readers, ReadersNeed } from '../types.ts'

export function readers(_services: ReadersNeed): Readers {
  return notHereYet('readers')
}
