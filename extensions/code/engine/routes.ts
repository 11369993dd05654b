import type { Door } from '#packages/engine'
import { helperRoutes } from './door/helper-routes.ts'
import { projectRoutes } from './door/project-routes.ts'
import { sessionRoutes } from './door/session-routes.ts'

/** What Code’s screens ask. */
export function routes(door: Door) {
  sessionRoutes(door)
  projectRoutes(door)
  helperRoutes(door)
}
