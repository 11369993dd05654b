import { setTimeout as sleep } from 'node:timers/promises'
import { mockMs } from '#packages/models'
import type { MakingRunContext } from '../../types/run.ts'

const STEP_MS = 200

/**
 * Waits as a service would have it, and reports progress meanwhile. `AI_MOCK_SPEED` divides the time.
 * Stop ends it.
 */
export async function takeTime(
  { signal, progress }: Pick<MakingRunContext, 'signal' | 'progress'>,
  ms: number,
  most = 0.9,
) {
  const waitMs = mockMs(ms)
  const steps = Math.max(1, Math.round(waitMs / STEP_MS))
  for (let step = 1; step <= steps; step++) {
    await sleep(waitMs / steps, undefined, { signal }).catch(() => {})
    if (signal.aborted) throw new Error('canceled')
    progress((most * step) / steps)
  }
}
