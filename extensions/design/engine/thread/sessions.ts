import { present, took } from '#packages/contracts'
import type { SessionEntry } from '#packages/sessions'
import { design } from '../store/design.ts'
import { THREAD } from '../texts.ts'
import type { DesignProject } from '../types/project.ts'
import type { CutDraw } from '../types/store.ts'
import type { DrawEnd } from '../types/thread.ts'

/** The entries of a design’s own session, then those of its options and drawings. */
export function sessionsOf(project: string): (readonly SessionEntry[])[] {
  const { sessions } = design().e
  return idsOf(project).map((id) => sessions.growing(id))
}

function idsOf(project: string): string[] {
  const { rows } = design().e.sessions
  return rows.all('id = ? or id like ?', [project, `${project}~%`]).map(({ id }) => id)
}

/** Deletes every session that Design kept for a design. */
export function forgetSessions(project: string) {
  const { sessions } = design().e
  for (const id of idsOf(project)) sessions.clear(id)
}

/** Adds a quiet line to a design’s thread, which may open a place in the window. */
export function threadLine({ id, name }: DesignProject, text: string, open?: string) {
  const { sessions } = design().e
  if (!sessions.get(id)) sessions.open(id, { app: 'design', kind: 'design', title: name })
  const call = { id: '', name: THREAD.line, args: open ? { open } : {} }
  sessions.add({ kind: 'system', session: id, text, call })
}

/** Ends the turn of a draw that a restart cut; answers the line, if there is a thread to write in. */
export function threadStopped({ id }: DesignProject, cut: CutDraw): string | undefined {
  const { sessions } = design().e
  if (!sessions.get(id)) return undefined
  const { turn, started, by, who } = cut
  const last = sessions.growing(id).at(-1)?.at ?? started
  const secs = Math.max(0, Math.round((last - started) / 1000))
  const line = `Stopped · the Tessary restarted · ${took(secs)}`
  const args = present<DrawEnd & { words: string }>({
    tone: 'stopped',
    words: 'Stopped',
    line,
    secs,
    by,
    who,
    usd: 0,
    comments: 0,
    did: [],
    fix: 'What it changed so far is put back.',
  })
  const call = { id: turn, name: THREAD.end, args: { ...args } }
  sessions.add({ kind: 'system', session: id, text: line, call })
  return line
}
