import { defineEngine, perEngine } from '#packages/engine'
import { followSignals } from './follows/signals.ts'
import { resetFollows, startFollows } from './follows/start.ts'
import { resetRecords, startRecords } from './records/start.ts'
import { routes } from './routes/routes.ts'

/** A door may ask for signals before the start. */
const life = perEngine(() => ({ hasStarted: false }))

export const engine = defineEngine({
  start() {
    startRecords()
    startFollows()
    life().hasStarted = true
  },
  async reset() {
    await resetRecords()
    await resetFollows()
  },
  routes,
  signals: () => (life().hasStarted ? followSignals() : undefined),
})
