import type { Door } from '#packages/engine'
import { notBuilt } from '../not-built.ts'

/** The window’s door to the store, the person’s own extensions and their making. */
export function routes(door: Door): void {
  notBuilt('routes', door)
}
