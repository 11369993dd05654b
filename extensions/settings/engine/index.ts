import { defineEngine } from '#packages/engine'
import { accountRoutes } from './door/account-routes.ts'

/** Wired up as its parts arrive. */
export const engine = defineEngine({
  routes(door) {
    accountRoutes(door)
  },
})
