import { defineEngine } from '#packages/engine'
import { scheduleLook } from './looks/look.ts'
import { clearAll } from './organize/clear-all.ts'
import { routes } from './routes.ts'
import { start } from './start.ts'

/** How the Inbox starts, what it answers at the door, and what a reset makes it forget. */
export const engine = defineEngine({
  start,
  routes,
  reset() {
    clearAll()
    // The reset cleared every job.
    scheduleLook()
  },
})
