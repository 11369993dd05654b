import { whenOf } from '#packages/contracts'
import type { RunRow, SpendRow } from '../types/places.ts'

type Counted = Pick<RunRow, 'experiment' | 'started' | 'secs' | 'bytes' | 'dollars'>

/** What runs took, for each day: of their experiment, and of the whole computer. */
export function spendOf(runs: Iterable<Counted>): SpendRow[] {
  const rows = new Map<string, SpendRow>()

  function add(scope: SpendRow['scope'], key: string, { started, secs, bytes, dollars }: Counted) {
    const day = whenOf(started, { day: true })
    const id = `${scope}:${key}:${day}`
    const row = rows.get(id) ?? {
      id,
      scope,
      key,
      day,
      minutes: 0,
      secs: 0,
      bytes: 0,
      dollars: 0,
      runs: 0,
    }
    row.secs += secs
    row.minutes = row.secs / 60
    row.bytes += bytes
    row.dollars += dollars
    row.runs++
    rows.set(id, row)
  }

  for (const run of runs) {
    add('experiment', run.experiment, run)
    add('mac', 'mac', run)
  }
  return [...rows.values()]
}
