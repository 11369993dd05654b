import { bodyOf } from '#packages/engine'
import { callerOf } from '../device/caller.ts'
import type { Area } from '../types/areas.ts'
import { markNeed, startAsk } from './presses.ts'
import { forgetTabs, readTabs, writeTabs } from './tabs.ts'
import { today } from './today.ts'

/** What a phone opens on with the presses it has there, and the tabs of the people screen. */
export const todays: Area = {
  routes(door, n) {
    door.get('/tessary/today', async (c) => c.json(await today(n, callerOf(c))))
    door.post('/tessary/asks/:id/start', (c) => c.json(startAsk(n, callerOf(c), c.req.param('id'))))
    door.post('/tessary/needs/:id/done', async (c) =>
      c.json(await markNeed(n, callerOf(c), c.req.param('id'), 'done')),
    )
    door.post('/tessary/needs/:id/snooze', async (c) => {
      const { until } = await bodyOf(c)
      return c.json(await markNeed(n, callerOf(c), c.req.param('id'), 'snooze', until))
    })
    door.get('/tessary/tabs', (c) => c.json(readTabs(n)))
    door.put('/tessary/tabs', async (c) => c.json(writeTabs(n, await bodyOf(c))))
  },
  forget: (n) => forgetTabs(n),
}
