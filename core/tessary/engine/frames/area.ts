import type { Context } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { bodyOf } from '#packages/engine'
import { callerOf } from '../device/caller.ts'
import type { Area } from '../types/areas.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { down } from './down.ts'
import { forgetHanded, handedThemes, sharedFrom } from './phone-themes.ts'
import { forgetRefused } from './send-again.ts'
import { hookTheme } from './shared-theme.ts'

/** What comes in on the link, who is there, and the theme that all devices share. */
export const frames: Area = {
  answers: { down },
  routes(door, n) {
    door.post('/tessary/handed/themes', (c) => fromPhone(c, n, handedThemes))
    door.post('/tessary/themes/shared', (c) => fromPhone(c, n, sharedFrom))
  },
  start: (n) => hookTheme(n),
  forget(n) {
    forgetRefused(n)
    forgetHanded(n)
  },
}

/** These routes don’t exist for the window. */
async function fromPhone(c: Context, n: FeatureState, take: typeof sharedFrom) {
  const { origin, device } = callerOf(c)
  if (origin !== 'device' || !device) return c.json({ error: 'no such route' }, 404)
  const { status, body = null } = await take(n, device, await bodyOf(c))
  return c.json(body, status as ContentfulStatusCode)
}
