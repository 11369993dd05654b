import { notHereYet } from '../not-here-yet.ts'
import type { CodeSession, HelperCard } from '../types.ts'

export function helperCard(_session: CodeSession): HelperCard {
  return notHereYet('helperCard')
}
