import { defineEngine } from '#packages/engine'
import { accountRoutes } from './door/account-routes.ts'
import { startUpdates } from './updates/updates.ts'

/** Wired up as its parts arrive. */
export const engine = defineEngine({
  start() {
    startUpdates()
  },
  routes(door) {
    accountRoutes(door)
  },
})
