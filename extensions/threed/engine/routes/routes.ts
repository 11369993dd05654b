import type { Door } from '#packages/engine'
import { changeRoutes } from './change-routes.ts'
import { fileRoutes } from './file-routes.ts'
import { makeRoutes } from './make-routes.ts'

export function routes(door: Door) {
  makeRoutes(door)
  changeRoutes(door)
  fileRoutes(door)
}
