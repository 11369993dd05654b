import { defineEngine } from '#packages/engine'
import { reset } from './reset.ts'
import { routes } from './routes/routes.ts'
import { start, stop } from './start.ts'

export { flowSeams } from './flow-seams.ts'

/** How the Lab starts and ends, what it answers at the door, and what a reset makes it forget. */
export const engine = defineEngine({ start, stop, routes, reset })
