import { changed, code } from '../bound.ts'
import { forgetPicks } from '../picks/picks.ts'
import { endSessions, forgetSession } from '../sessions/remove-session.ts'
import { norm } from '../sessions/rows.ts'
import { projectThing } from '../things.ts'

/**
 * For good, with its sessions and worktrees; the folder stays. Nothing goes from under a helper that
 * still works. Cut short, it is taken up again at the next start.
 */
export async function removeProject(id: string): Promise<void> {
  const { e, projects, sessions } = code()
  const project = projects.get(id)
  if (!project) return
  projects.put({ ...project, gone: project.gone ?? e.store.now() })
  const own = () => sessions.all('project = ?', [id]).map(norm)
  await endSessions(own)

  // The person may put it back while it goes.
  const isBack = () => !projects.get(id)?.gone
  for (const session of own()) {
    if (isBack()) return
    await forgetSession(session)
  }
  if (isBack()) return
  await e.things.remove(projectThing(project).id)
  forgetPicks(id)
  projects.del(id)
  changed()
}
