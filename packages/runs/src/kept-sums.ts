import type { Run } from '#packages/contracts'

interface Summing<Sums> {
  /** Sums the runs started since a time. */
  read(time: number): Sums
  /** Adds a run, or takes it off again. */
  count(sums: Sums, run: Run, times: 1 | -1): void
  inTransaction(): boolean
}

/**
 * Sums over the runs since a time. A month of them can’t be read at every question, so the sums of
 * the last time asked for are kept, and whatever is written goes into them.
 *
 * Nothing is kept of what happens inside a transaction: it may still be undone.
 */
export function keptSums<Sums>({ read, count, inTransaction }: Summing<Sums>) {
  let kept: { time: number; sums: Sums } | undefined

  return {
    since(time: number): Sums {
      if (kept?.time === time) return kept.sums
      const sums = read(time)
      kept = inTransaction() ? undefined : { time, sums }
      return sums
    },
    /** To be told of every write of a run; `stored` is what it replaced. */
    wrote(run: Run, stored?: Run) {
      if (inTransaction()) kept = undefined
      if (!kept) return
      if (stored && stored.started >= kept.time) count(kept.sums, stored, -1)
      if (run.started >= kept.time) count(kept.sums, run, 1)
    },
    forget() {
      kept = undefined
    },
  }
}
