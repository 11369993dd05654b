import type { Run } from '#packages/contracts'

interface Summing<Sums> {
  /** Sums the runs started since a time, up to now. */
  read(time: number, now: number): Sums
  /** Adds a run, or takes it off again. */
  count(sums: Sums, run: Run, times: 1 | -1): void
  inTransaction(): boolean
  now(): number
  /** When the first run started that is dated after `now`. */
  nextAfter(now: number): number
}

/**
 * Sums over the runs since a time. A month of them can’t be read at every question, so the sums of
 * the last time asked for are kept, and whatever is written goes into them.
 *
 * Nothing is kept of what happens inside a transaction: it may still be undone. And what was
 * started while the clock was wrong, a year ahead, counts once that time has come.
 */
export function keptSums<Sums>({ read, count, inTransaction, now, nextAfter }: Summing<Sums>) {
  let kept: { time: number; sums: Sums; at: number; next: number } | undefined

  /** Whether exactly the runs up to a moment are in the sums. */
  const holdsAt = (moment: number) => kept && kept.at <= moment && moment < kept.next

  return {
    since(time: number): Sums {
      const at = now()
      if (kept?.time === time && holdsAt(at)) return kept.sums
      const sums = read(time, at)
      kept = inTransaction() ? undefined : { time, sums, at, next: nextAfter(at) }
      return sums
    },
    /** To be told of every write of a run; `stored` is what it replaced. */
    wrote(run: Run, stored?: Run) {
      if (!kept) return
      const at = now()
      const isLater = run.started > at || (stored && stored.started > at)
      if (inTransaction() || isLater || !holdsAt(at)) kept = undefined
      if (!kept) return
      if (stored && stored.started >= kept.time) count(kept.sums, stored, -1)
      if (run.started >= kept.time) count(kept.sums, run, 1)
      kept.at = at
    },
    forget() {
      kept = undefined
    },
  }
}
