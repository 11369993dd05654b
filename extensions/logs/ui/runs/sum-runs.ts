import type { LogsRun, Result } from '../../engine/types.ts'

const RESULTS: Readonly<Record<Result, string>> = {
  working: 'Working',
  waiting: 'Waiting',
  worked: 'Worked',
  failed: 'Failed',
  stopped: 'Stopped',
}

/** What these runs were charged. The row of a run that called others has their sum: only its own counts. */
export function chargedIn(runs: readonly LogsRun[]): number {
  return runs.reduce((sum, { cost, own }) => {
    return sum + (own ?? (cost.kind === 'charged' ? cost.usd : 0))
  }, 0)
}

/** The runs that no other of the list called. */
export function topOf(runs: readonly LogsRun[]): LogsRun[] {
  const ids = new Set(runs.map(({ id }) => id))
  return runs.filter(({ parent }) => parent === undefined || !ids.has(parent))
}

/** All of them, or those that came out alike, with how many there are. What is picked stays. */
export function resultsIn(
  runs: readonly LogsRun[],
  picked: Result | '' = '',
): { value: Result | ''; label: string }[] {
  const counts = Map.groupBy(runs, ({ result }) => result)
  return [
    { value: '', label: 'All' },
    ...(Object.keys(RESULTS) as Result[]).flatMap((value) => {
      const n = counts.get(value)?.length ?? 0
      return n > 0 || value === picked ? [{ value, label: `${RESULTS[value]} ${n}` }] : []
    }),
  ]
}
