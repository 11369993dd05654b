import { AsyncLocalStorage } from 'node:async_hooks'
import type { Run } from '#packages/contracts'

type Hearer = (run: Run) => void

/**
 * Who hears of a turn in runs’ lives. One that fails keeps it from neither the others nor the run,
 * and none works on with the accounts of the call that it hears of.
 */
export function runHearers(turn: string, log: (line: string, detail?: unknown) => void) {
  const hearers = new Set<Hearer>()
  return {
    add(listener: Hearer) {
      const inside = AsyncLocalStorage.snapshot()
      const hearer: Hearer = (run) => inside(listener, run)
      hearers.add(hearer)
      return () => {
        hearers.delete(hearer)
      }
    },
    tell(run: Run) {
      for (const hearer of [...hearers]) {
        try {
          hearer(run)
        } catch (error) {
          log(`runs: a listener failed at the ${turn} of ${run.id}`, error)
        }
      }
    },
  }
}
