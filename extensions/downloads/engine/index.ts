import { defineEngine } from '#packages/engine'
import { followSignals } from './follows/signals.ts'
import { resetFollows, startFollows } from './follows/start.ts'
import { resetRecords, startRecords } from './records/start.ts'
import { routes } from './routes/routes.ts'

export const engine = defineEngine({
  start() {
    startRecords()
    startFollows()
  },
  async reset() {
    await resetRecords()
    await resetFollows()
  },
  routes,
  signals: followSignals,
})
