import { defineEngine } from '#packages/engine'
import { models } from './bound.ts'
import { accountRoutes } from './door/account-routes.ts'

/** Wired up as its parts arrive. */
export const engine = defineEngine({
  reset() {
    const { account, keyed } = models()
    account.reset()
    keyed.reset()
  },
  routes(door) {
    accountRoutes(door)
  },
})
