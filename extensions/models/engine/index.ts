import { defineEngine } from '#packages/engine'
import { handlePulls } from './add/pulls.ts'
import { models } from './bound.ts'
import { accountRoutes } from './door/account-routes.ts'
import { libraryRoutes } from './door/library-routes.ts'
import { providerRoutes } from './door/provider-routes.ts'
import { whoRoutes } from './door/who-routes.ts'

export const engine = defineEngine({
  start: handlePulls,
  reset() {
    const { account, keyed, pulls } = models()
    account.reset()
    keyed.reset()
    pulls.clear()
  },
  routes(door) {
    libraryRoutes(door)
    providerRoutes(door)
    whoRoutes(door)
    accountRoutes(door)
  },
})
