import type { Run } from '#packages/contracts'
import type { Table } from '#packages/store'
import type { RunsQuery } from './types.ts'
import { writeRun } from './write-run.ts'

/** What each provider charged, by its name, and under "" where none is named. */
export type Spent = ReadonlyMap<string, number>

/** `Spent` counts these: whole numbers stay exact, however often a cost is added and taken off. */
export const BILLIONTHS_A_DOLLAR = 1e9
const PROVIDER = "json_extract(run.json, '$.provider')"
const COST = "json_extract(run.json, '$.cost')"
const CHARGED = `coalesce(${PROVIDER}, ${COST}) is not null`
const ELSEWHERE = "json_extract(run.json, '$.elsewhere')"

/**
 * What the runs started since a time cost. A question before every paid call can’t sum a month of
 * them, so the sums of the last time asked for are kept, and whatever is written goes into them.
 *
 * Nothing is kept of what happens inside a transaction: it may still be undone.
 */
export function keptSpent(table: Table<Run>, inTransaction: () => boolean) {
  let kept: { time: number; spent: Map<string, number> } | undefined

  function count(run: Run | undefined, times: 1 | -1) {
    if (!kept || !run || run.started < kept.time) return
    // A cost that is no number is stored as none.
    const parts = (dollars: number) =>
      Number.isFinite(dollars) ? Math.round(dollars * BILLIONTHS_A_DOLLAR) * times : 0
    add(kept.spent, run.provider, parts(run.cost ?? 0))
    for (const [provider, dollars] of Object.entries(run.elsewhere ?? {})) {
      move(kept.spent, parts(dollars), run.provider, provider)
    }
  }

  return {
    since(time: number): Spent {
      if (kept?.time === time) return kept.spent
      const spent = spentSince(table.sql, time)
      kept = inTransaction() ? undefined : { time, spent }
      return spent
    },
    /** Every write of a run goes through here; `stored` is what it replaces. */
    put(run: Run, stored?: Run) {
      if (inTransaction()) kept = undefined
      writeRun(table, run, stored)
      count(stored, -1)
      count(run, 1)
      return run
    },
    forget() {
      kept = undefined
    },
  }
}

/** The same, summed from the runs themselves. */
export function spentSince(query: RunsQuery, time: number) {
  const spent = new Map<string, number>()
  const costs = query<{ provider: string | null; parts: number | null }>(
    `select ${PROVIDER} as provider, sum(round(${COST} * ${BILLIONTHS_A_DOLLAR})) as parts
     from @t as run where run.started >= ? and ${CHARGED} group by 1`,
    BigInt(time),
  )
  for (const { provider, parts } of costs) add(spent, provider, parts ?? 0)

  const elsewhere = query<{ named: string | null; provider: string; parts: number }>(
    `select ${PROVIDER} as named, other.key as provider,
       sum(round(other.value * ${BILLIONTHS_A_DOLLAR})) as parts
     from @t as run, json_each(run.json, '$.elsewhere') as other
     where ${ELSEWHERE} is not null and run.started >= ? group by 1, 2`,
    BigInt(time),
  )
  for (const { named, provider, parts } of elsewhere) move(spent, parts, named, provider)
  return spent
}

/** A run’s cost counts on the provider it names, but for what others charged. */
function move(spent: Map<string, number>, parts: number, named: Named, provider: string) {
  add(spent, named, -parts)
  add(spent, provider, parts)
}

type Named = string | null | undefined

function add(spent: Map<string, number>, provider: Named, parts: number) {
  spent.set(provider ?? '', (spent.get(provider ?? '') ?? 0) + parts)
}
