import { code } from '../bound.ts'
import { realPath } from '../picks/paths.ts'

/** Projects in the work folder go along when the person has moved that, with all that is kept of them. */
export function followWork(): void {
  const { e, projects } = code()
  const { moved } = e.store
  if (!moved) return
  const all = projects.all()
  for (const project of all) {
    const place = moved(project.folder)
    const folder = place && realPath(place)
    // The person may have added it anew.
    if (!folder || all.some((one) => one.folder === folder)) continue
    projects.put({ ...project, folder })
  }
}
