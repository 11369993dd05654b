import { setTimeout as sleep } from 'node:timers/promises'
import { Clock } from '#packages/store'
import { failureSort, isDiskFull, retryAfterMs } from './failure-sort.ts'

const MOST_MISSES = 12
const LONGEST_OFFLINE_MS = 24 * 60 * 60_000
/** What a try without a connection counts at most: the computer may have slept through it. */
const LONGEST_TRY_MS = 60_000

export interface Patience {
  signal: AbortSignal
  /** Milliseconds until the next try; read before each. */
  everyMs(): number
}

/**
 * Tries until the service answers. It gives up after 12 misses (busy, or failing itself) in a row,
 * or after a day without a connection, in which the time asleep doesn’t count: a laptop is closed
 * over a weekend, and what was paid is there when it opens. Throws a refusal and a full disk at once,
 * and the last failure when it gives up.
 */
export async function patiently<Answer>(
  attempt: () => Promise<Answer>,
  { signal, everyMs }: Patience,
): Promise<Answer> {
  let misses = 0
  let offlineMs = 0
  while (true) {
    signal.throwIfAborted()
    const began = Clock.now()
    try {
      return await attempt()
    } catch (error) {
      signal.throwIfAborted()
      const sort = failureSort(error)
      if (sort === 'refused' || isDiskFull(error)) throw error
      const waitMs = Math.max(everyMs(), retryAfterMs(error))
      if (sort === 'missed') misses++
      else offlineMs += waitMs + Math.min(Clock.now() - began, LONGEST_TRY_MS)
      if (misses >= MOST_MISSES || offlineMs >= LONGEST_OFFLINE_MS) throw error
      await pause(waitMs, signal)
    }
  }
}

/** Waits. Stop ends it at once, with the signal’s own reason. */
export async function pause(ms: number, signal: AbortSignal) {
  await sleep(ms, undefined, { signal }).catch(() => {})
  signal.throwIfAborted()
}
