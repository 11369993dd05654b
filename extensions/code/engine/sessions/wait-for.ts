import { setTimeout as wait } from 'node:timers/promises'
import { Clock } from '#packages/store'

const LOOK_MS = 15
/** How many times its limit a wait may take in all. */
const MOST = 10

/**
 * Looks until it is done. Only the time counts in which the engine has no program running: a helper
 * or git may take as long as it needs, up to ten times the limit.
 */
export async function waitFor(
  done: () => boolean,
  ms: number,
  what = 'timed out waiting',
): Promise<void> {
  const began = Clock.now()
  let last = began
  let idle = 0
  while (!done()) {
    await wait(LOOK_MS)
    const now = Clock.now()
    if (!process.getActiveResourcesInfo().includes('ProcessWrap')) idle += now - last
    last = now
    if (idle > ms || now - began > MOST * ms) throw new Error(what)
  }
}
