import { notHereYet } from '../not-here-yet.ts'
import type { CodeSession } from '../types.ts'

/** Brings the session’s task in line with its state. */
export function syncTask(_session: CodeSession): void {
  notHereYet('syncTask')
}
