import type { Run } from '#packages/contracts'

type Hearer = (run: Run) => void

/** Who hears of a turn in runs’ lives. One that fails keeps it from neither the others nor the run. */
export function runHearers(turn: string, log: (line: string, detail?: unknown) => void) {
  const hearers = new Set<Hearer>()
  return {
    add(hearer: Hearer) {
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
