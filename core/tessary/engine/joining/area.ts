/*
 * Ties the ways of getting a handle to the door and to the engine's life cycle: claiming a free
 * one, joining by a link made here or pasted, and asking a phone. The routes only pick the text
 * out of the request and pass it on. Resuming picks up what an earlier run left open, and
 * forgetting drops it.
 */
import { bodyOf } from '#packages/engine'
import { background } from '../background.ts'
import type { Area } from '../types/areas.ts'
import { presses, textIn } from '../view/press.ts'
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
    const press = presses(door, n)
    door.get('/tessary/handle/:handle', async (c) =>
      c.json(await handleCheck(n, c.req.param('handle'))),
    )
    press('/tessary/join', (body) => join(n, textIn(body, 'handle')))
    press('/tessary/join/link', (body) => startJoining(n, textIn(body, 'handle')))
    press('/tessary/join/link/stop', () => stopJoining(n))
    press('/tessary/join/paste', (body) =>
      pasteJoining(n, textIn(body, 'handle'), textIn(body, 'link')),
    )

    // Registered on the door itself, so the answer is the view that askLite returns.
    door.post('/tessary/join/lite', async (c) => {
      const body = await bodyOf(c)
      return c.json(await askLite(n, textIn(body, 'handle'), textIn(body, 'link')))
    })
    door.get('/tessary/join/lite', (c) => c.json(liteView(n)))
    door.post('/tessary/join/lite/stop', (c) => {
      stopLite(n)
      return c.json(liteView(n))
    })
  },
  // Starting does nothing yet; the function handed back halts both kinds of joining.
  start: (n) => () => {
    haltJoining(n)
    haltLite(n)
  },
  // Both are tried. adoptAtStart returns at once when this home has a handle already.
  resume(n) {
    void background(n, 'joining by the join that was given', () => joinAtStart(n))
    adoptAtStart(n)
  },
  view: (n) => ({ joining: joiningView(n) }),
  async forget(n) {
    stopLite(n)
    forgetClaims(n)
    // Awaited last, so the claims are forgotten even if this fails.
    await stopJoining(n)
  },
}
