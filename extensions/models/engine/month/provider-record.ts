import { notHereYet } from '../not-here-yet.ts'
import type { ProviderRecord, Views } from '../types.ts'

export function provOf(_id: string, _views: Views): ProviderRecord {
  return notHereYet('provOf')
}
