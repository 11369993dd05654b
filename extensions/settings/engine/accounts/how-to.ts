import { notHereYet } from '../not-here-yet.ts'
import type { HowTo } from '../types.ts'

/** How connecting this service goes. */
export function howTo(_id: string, _service: { name?: string; effort?: number }): HowTo {
  return notHereYet('howTo')
}
