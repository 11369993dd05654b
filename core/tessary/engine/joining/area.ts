import type { Context } from 'hono'
import { bodyOf } from '#packages/engine'
import { background } from '../background.ts'
import type { Area } from '../types/areas.ts'
import { adoptAtStart } from './adopt-own.ts'
import { askLite, liteView } from './ask-lite.ts'
import { forgetClaims } from './claims.ts'
import { handleCheck } from './handle-check.ts'
import { join } from './join.ts'
import { joiningView } from './joining-view.ts'
import { joinAtStart } from './machine-joining.ts'
import { pasteJoining } from './paste-joining.ts'
import { startJoining } from './start-joining.ts'
import { haltJoining, stopJoining } from './stop-joining.ts'
import { haltLite, stopLite } from './stop-lite.ts'

/** How this home comes to its handle. */
export const joining: Area = {
  routes(door, n) {
    const view = (c: Context) => c.json(n.on.view())
    door.get('/tessary/handle/:handle', async (c) =>
      c.json(await handleCheck(n, c.req.param('handle'))),
    )
    door.post('/tessary/join', async (c) => {
      const { handle = '' } = await bodyOf(c)
      await join(n, String(handle))
      return view(c)
    })

    door.post('/tessary/join/lite', async (c) => {
      const { handle = '', link } = await bodyOf(c)
      return c.json(await askLite(n, String(handle), typeof link === 'string' ? link : undefined))
    })
    door.get('/tessary/join/lite', (c) => c.json(liteView(n)))
    door.post('/tessary/join/lite/stop', (c) => {
      stopLite(n)
      return c.json(liteView(n))
    })

    door.post('/tessary/join/link', async (c) => {
      const { handle = '' } = await bodyOf(c)
      await startJoining(n, String(handle))
      return view(c)
    })
    door.post('/tessary/join/link/stop', async (c) => {
      await stopJoining(n)
      return view(c)
    })
    door.post('/tessary/join/paste', async (c) => {
      const { handle = '', link = '' } = await bodyOf(c)
      await pasteJoining(n, String(handle), String(link))
      return view(c)
    })
  },
  start: (n) => () => {
    haltJoining(n)
    haltLite(n)
  },
  resume(n) {
    void background(n, 'joining by the join that was given', () => joinAtStart(n))
    adoptAtStart(n)
  },
  view: (n) => ({ joining: joiningView(n) }),
  async forget(n) {
    stopLite(n)
    forgetClaims(n)
    await stopJoining(n)
  },
}
