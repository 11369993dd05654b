import { present } from '#packages/contracts'
import { startedBy } from '../sessions/start-session.ts'
import type { CodeSession, SessionRow } from '../types.ts'

/** A session in a list. */
export function rowOf(session: CodeSession): SessionRow {
  const { id, helper, title, startedAt, endedAt, at, state, from, automation, background } = session
  return present({
    id,
    helper,
    title,
    startedAt,
    at: endedAt ?? at,
    state,
    from,
    by: automation && startedBy(automation),
    background,
  })
}
