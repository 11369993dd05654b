import { defineEngine } from '#packages/engine'
import { clear } from './records/remove.ts'
import { routes } from './routes.ts'
import { start } from './start.ts'

/** How Spaces starts, what it answers at the door, and what a reset makes it forget. */
export const engine = defineEngine({ start, routes, reset: clear })
