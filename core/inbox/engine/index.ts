import { defineEngine } from '#packages/engine'
import { scheduleLook } from './looks/look.ts'
import { notificationRoutes } from './notifications/notifications.ts'
import { clearAll } from './organize/clear-all.ts'
import { start } from './start.ts'

/** Wired up as its parts arrive. */
export const engine = defineEngine({
  start,
  routes: notificationRoutes,
  reset() {
    clearAll()
    // The reset cleared every job.
    scheduleLook()
  },
})
