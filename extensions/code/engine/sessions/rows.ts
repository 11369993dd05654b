import { missing, present } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { changed, code } from '../bound.ts'
import { plainId, projectThing } from '../things.ts'
import type { CodeSession, SessionState } from '../types.ts'

/*
 * The rows of Code’s sessions. Starting, turns, asks, stopping and removing a project all change
 * them, and none of these may import each other in a circle: what they share lies in this room’s
 * `rows`, `thread`, `live` and `task`, which import none of them.
 */

const STATES: readonly SessionState[] = ['working', 'waiting', 'done', 'failed', 'stopped']

/** Rows as earlier versions wrote them. */
type OldSession = Omit<CodeSession, 'turns'> & { turns: number | { run?: string; task?: string }[] }

/** How long `putSoon` gathers what a helper tells. */
const GATHER_MS = 100

/** Rows that `putSoon` has yet to write. Every read of one row sees them. */
const unwritten = perEngine(() => new Map<string, CodeSession>())

/** The row in today’s form. Every read of one goes through here. */
export function norm(row: CodeSession | OldSession): CodeSession {
  const { turns } = row
  const state = STATES.includes(row.state) ? row.state : 'done'
  if (!Array.isArray(turns)) return { ...row, turns, state }
  const last = turns.at(-1)
  const [run, task] = [row.run || last?.run || '', row.task || last?.task || '']
  return { ...row, turns: turns.length, run, task, state }
}

export function findSession(key: string): CodeSession | undefined {
  const id = plainId(key)
  const row = unwritten().get(id) ?? code().sessions.get(id)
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
  const row = putQuietly({ ...session, at: code().e.store.now() })
  changed(row.id)
  return row
}

/** Writes the row as it is, and tells nobody. */
export function putQuietly(session: CodeSession): CodeSession {
  const row = present(session)
  unwritten().delete(row.id)
  code().sessions.put(row)
  return row
}

/**
 * `put`, a moment later: a helper tells much at once, and a row holds all that its sub-agents did.
 * Not for a change of state.
 */
export function putSoon(session: CodeSession) {
  const rows = unwritten()
  const { id } = session
  if (!rows.has(id)) {
    code().e.after(GATHER_MS, `code: writing session ${id}`, () => {
      const row = rows.get(id)
      rows.delete(id)
      // It may have been removed meanwhile.
      if (row && code().sessions.get(id)) put(row)
    })
  }
  rows.set(id, session)
}

/** A project counts as changed when work in it begins or ends. */
export function markProject(id: string): void {
  const { e, projects } = code()
  const project = projects.get(id)
  if (!project) return
  projects.put({ ...project, changedAt: e.store.now() })
  // Whoever keeps a text of it reads it again.
  e.events.emit({ kind: 'thing', id: projectThing(project).id, app: 'code' })
  changed()
}
