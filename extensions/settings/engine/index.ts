import { defineEngine } from '#packages/engine'
import { settings } from './bound.ts'
import { accountRoutes } from './door/account-routes.ts'
import { appRoutes } from './door/app-routes.ts'
import { generalRoutes } from './door/general-routes.ts'
import { spendingRoutes } from './door/spending-routes.ts'
import { themeRoutes } from './door/theme-routes.ts'
import { handleFonts } from './fonts/fonts.ts'
import { themeHelpers } from './theme-asks/by-helper.ts'
import { startUpdates } from './updates/updates.ts'

export const engine = defineEngine({
  start() {
    startUpdates()
    handleFonts()
    settings().e.after(0, 'settings: ending helpers that a crash left at work', () =>
      themeHelpers().endLeft(),
    )
  },
  routes(door) {
    generalRoutes(door)
    accountRoutes(door)
    spendingRoutes(door)
    appRoutes(door)
    themeRoutes(door)
  },
})
