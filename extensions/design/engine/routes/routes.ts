import type { Door, PageKey } from '#packages/engine'
import { buildRoutes } from './build-routes.ts'
import { changeRoutes } from './change-routes.ts'
import { designRoutes } from './design-routes.ts'
import { figmaRoutes } from './figma-routes.ts'
import { fileRoutes } from './file-routes.ts'
import { pageRoutes } from './page-routes.ts'
import { screenRoutes } from './screen-routes.ts'
import { shotRoutes } from './shot-routes.ts'
import { svgAlone } from './svg-alone.ts'
import { svgRoutes } from './svg-routes.ts'
import { systemRoutes } from './system-routes.ts'

/** What Design’s screens ask. The first route that matches answers: "about/choices" is no number. */
export function routes(door: Door, _: unknown, { pageKey }: { pageKey: PageKey }) {
  door.use('/design/*', svgAlone(pageKey))
  designRoutes(door)
  pageRoutes(door, pageKey)
  shotRoutes(door)
  fileRoutes(door)
  changeRoutes(door)
  screenRoutes(door)
  systemRoutes(door)
  svgRoutes(door)
  buildRoutes(door)
  figmaRoutes(door)
}
