import type { Run } from '#packages/contracts'
import type { RunsQuery } from './types.ts'

/** What each provider charged, by its name, and under "" where none is named. */
export type Spent = ReadonlyMap<string, number>

/** Sums of money count these: whole numbers stay exact, however often a cost comes and goes. */
export const BILLIONTHS_A_DOLLAR = 1e9
const PROVIDER = "json_extract(run.json, '$.provider')"
const COST = "json_extract(run.json, '$.cost')"
const CHARGED = `coalesce(${PROVIDER}, ${COST}) is not null`
const ELSEWHERE = "json_extract(run.json, '$.elsewhere')"

export function billionths(dollars = 0) {
  // A cost that is no number is stored as none.
  return Number.isFinite(dollars) ? Math.round(dollars * BILLIONTHS_A_DOLLAR) : 0
}

export function countSpent(spent: Map<string, number>, run: Run, times: 1 | -1) {
  add(spent, run.provider, billionths(run.cost) * times)
  for (const [provider, dollars] of Object.entries(run.elsewhere ?? {})) {
    move(spent, billionths(dollars) * times, run.provider, provider)
  }
}

/** What the runs started since a time cost, up to now, answered from indexes. */
export function spentSince(query: RunsQuery, time: number, now: number) {
  const spent = new Map<string, number>()
  const costs = query<{ provider: string | null; parts: number | null }>(
    `select ${PROVIDER} as provider, sum(round(${COST} * ${BILLIONTHS_A_DOLLAR})) as parts
     from @t as run where run.started >= ? and run.started <= ? and ${CHARGED} group by 1`,
    time,
    now,
  )
  for (const { provider, parts } of costs) add(spent, provider, parts ?? 0)

  const elsewhere = query<{ named: string | null; provider: string; parts: number }>(
    `select ${PROVIDER} as named, other.key as provider,
       sum(round(other.value * ${BILLIONTHS_A_DOLLAR})) as parts
     from @t as run, json_each(run.json, '$.elsewhere') as other
     where ${ELSEWHERE} is not null and run.started >= ? and run.started <= ? group by 1, 2`,
    time,
    now,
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
