import type { Door } from '#packages/engine'
import { notBuilt } from '../../not-built.ts'

/** Files as they are, for the window’s viewers, and opening them elsewhere. */
export function rawRoutes(door: Door): void {
  notBuilt('the routes of files', door)
}
