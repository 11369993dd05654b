import type { Door } from '#packages/engine'
import { notBuilt } from '../../not-built.ts'

/** The automations’ screens, and the models that their maker may think with. */
export function automationRoutes(door: Door) {
  notBuilt('the automations’ routes', door)
}
