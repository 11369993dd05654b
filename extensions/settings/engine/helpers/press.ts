import { notHereYet } from '../not-here-yet.ts'
import type { HelperPress } from '../types.ts'

/** Gets a helper, signs in to it, or stops that. */
export async function act(_id: string, _what: HelperPress): Promise<void> {
  notHereYet('act')
}
