import { setTimeout as wait } from 'node:timers/promises'

/** What hasn’t come by then won’t. */
const LATE_MS = 40_000

/** Waits until it holds. */
export async function until(holds: () => unknown) {
  const late = performance.now() + LATE_MS
  while (!(await holds())) {
    if (performance.now() > late) throw new Error(`it never came to ${holds}`)
    await wait(20)
  }
}
