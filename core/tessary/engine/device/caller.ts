import type { Context } from 'hono'
import type { Caller } from '#packages/contracts'
import { ownCaller } from '#packages/engine'

/** Who asks a route: a phone or an app, else the person at this computer. */
export function callerOf(request: Context): Caller {
  return ownCaller(request) ?? { origin: 'button', user: true }
}
