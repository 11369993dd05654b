import { changed, code } from '../bound.ts'
import { forgetPicks } from '../picks/picks.ts'
import { isLive } from '../sessions/live.ts'
import { isActive, norm } from '../sessions/rows.ts'
import { settled, stopSession } from '../sessions/stop-session.ts'
import { projectThing, sessionThing } from '../things.ts'
import { dropWorktree } from '../worktrees/worktrees.ts'

/** How long a helper may take to end what it is on. */
const PATIENCE_MS = 30_000

/**
 * For good, with its sessions and worktrees; the folder stays. Nothing goes from under a helper that
 * still works. Cut short, it is taken up again at the next start.
 */
export async function removeProject(id: string): Promise<void> {
  const { e, projects, sessions } = code()
  const project = projects.get(id)
  if (!project) return
  projects.put({ ...project, gone: project.gone ?? e.store.now() })
  await endSessions(id)

  // The person may put it back while it goes.
  const isBack = () => !projects.get(id)?.gone
  for (const session of sessions.all('project = ?', [id]).map(norm)) {
    if (isBack()) return
    if (session.worktree && !session.worktree.gone) await dropWorktree(session.worktree)
    sessions.del(session.id)
    e.sessions.clear(session.id)
    await e.things.remove(sessionThing(session).id)
  }
  if (isBack()) return
  await e.things.remove(projectThing(project).id)
  forgetPicks(id)
  projects.del(id)
  changed()
}

/** Gently first; whatever still works after that is ended at once. */
async function endSessions(project: string) {
  const { e, sessions } = code()
  const active = () => {
    const own = sessions.all('project = ?', [project]).map(norm)
    return own.filter((session) => isActive(session) || isLive(session.id))
  }
  const working = active()
  if (working.length === 0) return
  const ids = working.map(({ id }) => id)
  await Promise.all(working.map((session) => stopSession(session)))
  const over = settled(PATIENCE_MS, ids)
  await Promise.race([over.catch(() => {}), e.sleep(PATIENCE_MS)])
  await Promise.all(active().map((session) => stopSession(session, { now: true })))
  await over
}
