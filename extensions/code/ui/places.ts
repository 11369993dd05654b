import { partsOf, routeOf } from '#packages/ui'

/** Where Code begins. */
export const HOME = '#/code'

export function projectPlace(project: string): string {
  return `${HOME}/${routeOf(project)}`
}

export function sessionPlace(project: string, session: string): string {
  return `${HOME}/${routeOf(project, 'session', session)}`
}

/** The project and the session that a route of Code’s names: "shop/session/1". */
export function openAt(route: string): { project?: string; session?: string } {
  const [project, room, session] = partsOf(route)
  return { project, session: room === 'session' ? session : undefined }
}
