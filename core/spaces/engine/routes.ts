import type { Door } from '#packages/engine'
import { automationRoutes } from './door/automation-routes.ts'
import { runRoutes } from './door/run-routes.ts'
import { sourceRoutes } from './door/source-routes.ts'
import { spaceRoutes } from './door/space-routes.ts'

/**
 * Through these the window reads and changes spaces. What changes one is a press of the function
 * that does it, so that it stands in Logs like any other.
 */
export function routes(door: Door) {
  spaceRoutes(door)
  sourceRoutes(door)
  automationRoutes(door)
  runRoutes(door)
}
