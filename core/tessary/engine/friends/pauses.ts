import { background } from '../background.ts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** How many of the link’s own waits the first and the longest pause come to. */
const FIRST = 5
const MOST = 10

/**
 * Does something again and again, with pauses that grow, while `work` says that it still waits. The
 * relay doesn’t tell when another person’s computer comes on, so what they have to take first goes
 * out time and again.
 */
export function withPauses(what: string, work: (n: FeatureState) => Promise<boolean>) {
  const waits = perState(() => ({ pauseMs: 0, stop: undefined as (() => void) | undefined }))

  /** From the first pause on. */
  function start(n: FeatureState) {
    waits(n).pauseMs = 0
    next(n)
  }

  function next(n: FeatureState) {
    const wait = waits(n)
    wait.stop?.()
    if (!n.started) return
    const { first, most } = n.sw.backoff
    wait.pauseMs = Math.min(Math.max(wait.pauseMs * 2, first * FIRST), most * MOST)
    wait.stop = n.e.after(wait.pauseMs, `tessary: ${what}`, () => {
      wait.stop = undefined
      return background(n, what, async () => {
        if (await work(n)) next(n)
      })
    })
  }

  function stop(n: FeatureState) {
    waits(n).stop?.()
    waits(n).stop = undefined
  }

  return { start, stop }
}
