import { bodyOf } from '#packages/engine'
import type { Area } from '../types/areas.ts'
import { moveFriend } from './move.ts'

/** Where friends’ islands stand around this person’s own. */
export const water: Area = {
  routes(door, n) {
    door.post('/tessary/friends/:handle/plot', async (c) => {
      const { plot } = await bodyOf(c)
      moveFriend(n, c.req.param('handle'), plot)
      return c.json(n.on.view())
    })
  },
}
