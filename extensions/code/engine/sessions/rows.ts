import { missing } from '#packages/contracts'
import { changed, code } from '../bound.ts'
import type { CodeSession, SessionState } from '../types.ts'

/*
 * The rows of Code’s sessions. Starting, turns, asks, stopping and removing a project all change
 * them, and none of these may import each other in a circle: what they share lies in this room’s
 * `rows`, `thread`, `live` and `task`, which import none of them.
 */

const STATES: readonly SessionState[] = ['working', 'waiting', 'done', 'failed', 'stopped']

/** Rows as earlier versions wrote them. */
type OldSession = Omit<CodeSession, 'turns'> & { turns: number | { run?: string; task?: string }[] }

/** The row in today’s form. Every read of one goes through here. */
export function norm(row: CodeSession | OldSession): CodeSession {
  const { turns } = row
  const state = STATES.includes(row.state) ? row.state : 'done'
  if (!Array.isArray(turns)) return { ...row, turns, state }
  const last = turns.at(-1)
  const [run, task] = [row.run || last?.run || '', row.task || last?.task || '']
  return { ...row, turns: turns.length, run, task, state }
}

export function findSession(id: string): CodeSession | undefined {
  const row = code().sessions.get(id)
  return row ? norm(row) : undefined
}

export function recOf(id: string): CodeSession {
  const session = findSession(id)
  if (!session) throw missing('There is no such session.')
  return session
}

export function isActive({ state }: Pick<CodeSession, 'state'>): boolean {
  return state === 'working' || state === 'waiting'
}

/** Writes the row as changed now, and tells the window. */
export function put(session: CodeSession): CodeSession {
  const { e, sessions } = code()
  const row = { ...session, at: e.store.now() }
  sessions.put(row)
  changed(row.id)
  return row
}
