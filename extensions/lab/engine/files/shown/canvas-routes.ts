import type { Door } from '#packages/engine'
import { notBuilt } from '../../not-built.ts'

/** The canvas’s settings, and its drawings as pictures. */
export function canvasRoutes(door: Door): void {
  notBuilt('the routes of the canvas', door)
}
