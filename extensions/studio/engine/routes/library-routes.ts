import type { Door } from '#packages/engine'
import { importRoute } from './import-route.ts'

/** The Library, adding, the Trash and the Stash, duplicates. */
export function libraryRoutes(door: Door) {
  importRoute(door)
}
