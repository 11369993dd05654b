import { present } from '#packages/contracts'
import { code } from '../bound.ts'
import { findSession, norm } from '../sessions/rows.ts'
import { projectName } from '../sessions/task.ts'
import type { CodeSession, FoundSession, SessionRow } from '../types.ts'
import { rowOf } from './session-row.ts'

const MOST_WORKING = 300
const MOST_FOUND = 40

/** Those at work in any project, the latest first. */
export function working(): SessionRow[] {
  const active = code().sessions.find(
    "state in ('working', 'waiting')",
    [],
    'rowid desc',
    MOST_WORKING,
  )
  return active.map(norm).filter(isListed).map(rowOf)
}

/** By their latest words. */
export function recent(limit = 12): SessionRow[] {
  const latest = code().e.sessions.recent('code', 2 * limit)
  return latest
    .flatMap(({ id }) => findSession(id) ?? [])
    .filter(isListed)
    .slice(0, limit)
    .map(rowOf)
}

/** Those that mention the words, the best first. */
export function search(words: string, project?: string): FoundSession[] {
  const matches = code().e.sessions.search(words, { app: 'code', limit: MOST_FOUND })
  return matches.flatMap(({ session: { id }, hits }) => {
    const session = findSession(id)
    if (!session || !isListed(session) || (project && session.project !== project)) return []
    const row = { ...rowOf(session), project: session.project }
    return present({ ...row, projectName: projectName(row.project), excerpt: hits[0]?.excerpt })
  })
}

/** Nothing lists the sessions of a project that was taken out. */
export function isListed({ project }: Pick<CodeSession, 'project'>): boolean {
  return !code().projects.get(project)?.gone
}
