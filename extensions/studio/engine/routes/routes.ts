import type { Door } from '#packages/engine'
import { montageRoutes } from '../montages/montage-routes.ts'
import { fitRoutes } from '../picks/fit-routes.ts'
import { pickRoutes } from '../picks/pick-routes.ts'
import { hooks } from '../state/hooks.ts'
import { backgroundRoutes } from './background-routes.ts'
import { fileRoutes } from './file-routes.ts'
import { libraryRoutes } from './library-routes.ts'
import { toolRoutes } from './tool-routes.ts'

/** What the window asks of Studio. For one path the first answers. */
export function routes(door: Door) {
  libraryRoutes(door)
  backgroundRoutes(door)
  fileRoutes(door)
  hooks.routes(door)
  fitRoutes(door)
  toolRoutes(door)
  pickRoutes(door)
  montageRoutes(door)
}
