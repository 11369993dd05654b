import { present, type Thing, type ThingRef } from '#packages/contracts'
import type { DesignProject } from '../types/project.ts'
import type { ScreenRow } from '../types/rows.ts'

export function thingOfProject({ id, name }: Pick<DesignProject, 'id' | 'name'>): ThingRef {
  return {
    id: `design:${id}`,
    app: 'design',
    kind: 'project',
    title: name,
    open: `#/design/${id}`,
  }
}

type ScreenNamed = Pick<ScreenRow, 'project' | 'screen' | 'name'>

export function thingOfScreen(row: ScreenNamed): ThingRef {
  return {
    id: `design:pg-${row.project.replace(/^pr-/, '')}-${row.screen}`,
    app: 'design',
    kind: 'page',
    title: row.name,
    open: screenOpen(row),
  }
}

export function screenOpen({ project, screen }: Pick<ScreenRow, 'project' | 'screen'>): string {
  return `#/design/${project}/canvas/${screen}`
}

/** A screen with what it belongs to, as the index of things has it. */
export function screenThing(row: ScreenRow): Thing {
  const within = `design:${row.project}`
  return present({ ...thingOfScreen(row), at: row.at, from: row.madeFor, within, spaces: [] })
}

/** All that Design lists: first the designs, then their screens. None of those in the bin. */
export function thingsOf(all: DesignProject[], screens: ScreenRow[]): Thing[] {
  const projects = all.filter(({ deleted }) => !deleted)
  const ids = new Set(projects.map(({ id }) => id))
  const liveScreens = screens.filter(({ project, deleted }) => !deleted && ids.has(project))
  return [
    ...projects.map((project) =>
      present({
        ...thingOfProject(project),
        at: project.created,
        from: project.madeFor,
        spaces: [],
      }),
    ),
    ...liveScreens.map(screenThing),
  ]
}
