import type { HelperEvent } from '#packages/helpers'
import { notHereYet } from '../not-here-yet.ts'
import type { CodeSession } from '../types.ts'

/** The session with a sub-agent’s news folded in: the very record when nothing changed. */
export function agentsOn(
  _session: CodeSession,
  _event: Extract<HelperEvent, { kind: 'agent' | 'context' }>,
  _turn: number,
  _now: number,
): CodeSession {
  return notHereYet('agentsOn')
}
