import { once } from 'node:events'
import { setTimeout as wait } from 'node:timers/promises'
import type { RunUnderWay } from './under-way.ts'

const LOOK_MS = 100
/** How long a stopped run still waits for what a step does, in ms. */
const LAST_MS = 60_000

/**
 * Waits until a run was stopped and nothing of it goes on any more. A step that waits for what never
 * comes would keep it for ever, and its automation with it. `over` ends the wait, which then throws.
 */
export async function restAfterStop(run: RunUnderWay, over: AbortSignal): Promise<void> {
  const { signal = over } = run.options
  if (!signal.aborted) await once(signal, 'abort', { signal: over })
  const last = performance.now() + LAST_MS
  let ended = -1
  while (performance.now() < last && (run.performing > 0 || ended < run.records.nodes.length)) {
    ended = run.records.nodes.length
    await wait(LOOK_MS, undefined, { signal: over })
  }
}
