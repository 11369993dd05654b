import { present } from '#packages/contracts'
import { safeName } from '#packages/os'
import { makeId } from '#packages/store'
import { changed, studio } from '../../state/studio.ts'
import type { MakingProject } from '../types/records.ts'

type Fields = Pick<MakingProject, 'part' | 'source' | 'from'> & { name?: string }

export function newProject({ name = '', part, source, from }: Fields): MakingProject {
  const { e, projects } = studio()
  const id = makeId('pr')
  const title = name.trim().slice(0, 120).trim() || 'New project'
  const now = e.store.now()
  const project: MakingProject = {
    id,
    name: title,
    part,
    ...present({ source, from }),
    // The id keeps it apart from others, and from Studio’s own folders.
    folder: `${safeName(title, 60)} ${id}`,
    at: now,
    updated: now,
    seen: now,
  }
  projects.put(project)
  changed('make', id)
  return project
}
