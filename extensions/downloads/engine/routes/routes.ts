import type { Door } from '#packages/engine'
import { home } from '../listing/home.ts'
import { fileRoutes } from './file-routes.ts'
import { followRoutes } from './follow-routes.ts'
import { saveRoutes } from './save-routes.ts'

/** What the window asks of Downloads. For one path the first answers. */
export function routes(door: Door) {
  door.get('/downloads/home', (c) => c.json(home()))
  followRoutes(door)
  saveRoutes(door)
  fileRoutes(door)
}
