import { changed, code } from '../bound.ts'
import { norm } from '../sessions/rows.ts'
import { stopSession } from '../sessions/stop-session.ts'
import type { CodeProject } from '../types.ts'
import { bringBack, findProject, projects } from './projects.ts'

/** Hidden, and restorable until it is removed for good. Its sessions are stopped. */
export async function takeOut(project: CodeProject): Promise<void> {
  const { e, projects, sessions } = code()
  projects.put({ ...project, gone: e.store.now() })
  changed()
  const own = sessions.all('project = ?', [project.id]).map(norm)
  await Promise.all([
    e.things.remove(`code:project-${project.id}`),
    ...own.map(({ id }) => e.things.remove(`code:${id}`)),
    ...own.map((session) => stopSession(session)),
  ])
}

/** Puts a project back that was taken out; one that is there is answered as it is. */
export function putBack(key: string): CodeProject {
  const all = code().projects.all()
  const removed = all.filter(({ gone }) => gone)
  const project = findProject(key, [...removed, ...projects()])
  return project.gone ? bringBack(project) : project
}
