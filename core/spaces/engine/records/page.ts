import { notHereYet } from '../not-here-yet.ts'
import type { SpacePage } from '../types.ts'

export function page(_space: string): SpacePage | { gone: true } {
  return notHereYet('page')
}
