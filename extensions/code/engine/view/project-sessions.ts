import { code } from '../bound.ts'
import { isActive, norm } from '../sessions/rows.ts'
import type { CodeSession, PastRow, PastSession, SessionRow } from '../types.ts'
import { rowOf } from './session-row.ts'

const MOST_OWN = 300
const MOST_LISTED = 200

/** A project’s sessions, Code’s own and those that the helpers kept, the latest first. */
export function sessionsOf(
  project: string,
  past: readonly PastSession[] = [],
): (SessionRow | PastRow)[] {
  const own = code().sessions.find('project = ?', [project], 'rowid desc', MOST_OWN).map(norm)
  const rows = new Map<string, SessionRow | PastRow>()
  for (const session of own) rows.set(session.id, rowOf(session))
  for (const session of notCodes(past, own)) {
    const id = `${session.helper}:${session.id}`
    if (!rows.has(id)) rows.set(id, { ...session, id, outside: true })
  }
  return [...rows.values()].sort((a, b) => b.at - a.at).slice(0, MOST_LISTED)
}

/** A helper keeps every session, also those that Code has it do. */
function notCodes(past: readonly PastSession[], own: readonly CodeSession[]): PastSession[] {
  if (past.length === 0) return []
  const { sessions } = code().e
  const linked = new Set<string | undefined>(own.map(({ resumed }) => resumed))
  // The helper of a turn that just began hasn’t told its session’s id yet.
  const unlinked: CodeSession[] = []
  for (const session of own) {
    const helperSession = sessions.get(session.id)?.helperSession
    if (helperSession !== undefined) linked.add(helperSession)
    else if (isActive(session)) unlinked.push(session)
  }
  const isUnlinked = ({ helper, startedAt }: PastSession) =>
    unlinked.some((one) => one.helper === helper && one.startedAt <= startedAt)
  return past.filter((session) => !linked.has(session.id) && !isUnlinked(session))
}
