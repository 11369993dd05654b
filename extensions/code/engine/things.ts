import { present, type Thing, type ThingRef } from '#packages/contracts'
import type { CodeProject, CodeSession } from './types.ts'

export function projectThing({ id, name }: Pick<CodeProject, 'id' | 'name'>): ThingRef {
  return {
    id: projectThingId(id),
    app: 'code',
    kind: 'project',
    title: name,
    open: projectLink(id),
  }
}

function projectThingId(project: string): string {
  return `code:project-${project}`
}

/** As the things registry keeps it. */
export function projectListed(project: CodeProject): Thing {
  return { ...projectThing(project), at: project.at, spaces: [] }
}

export function sessionListed(session: CodeSession): Thing {
  const { startedAt: at, from, project } = session
  const within = projectThingId(project)
  return present({ ...sessionThing(session), at, from, within, spaces: [] })
}

export function sessionThing(session: Pick<CodeSession, 'id' | 'project' | 'title'>): ThingRef {
  const { id, title } = session
  return { id: `code:${id}`, app: 'code', kind: 'change', title, open: sessionLink(session) }
}

/** A project’s or session’s own id; results name these by the ids of their things. */
export function plainId(id: string): string {
  return id.trim().replace(/^code:(project-)?/, '')
}

export function isProjectThing(id: string): boolean {
  return id.startsWith('code:project-')
}

export function projectLink(id: string): string {
  return `#/code/${encodeURIComponent(id)}`
}

export function sessionLink({ id, project }: Pick<CodeSession, 'id' | 'project'>): string {
  return `${projectLink(project)}/session/${id}`
}
