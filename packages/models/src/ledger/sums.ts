import { BILLIONTHS_A_DOLLAR, type RunsQuery, spentSince } from '#packages/runs'
import type { Ledger, ModelUse } from './types.ts'

const COST = "json_extract(json, '$.cost')"
const PROVIDER = "json_extract(json, '$.provider')"
const MODEL = "json_extract(json, '$.model.id')"
const SECS = "(json_extract(json, '$.ended') - json_extract(json, '$.started')) / 1000.0"

type Sums = Pick<Ledger, 'total' | 'byProvider' | 'runsByProvider' | 'byApp' | 'byModel'> & {
  /** Through the provider of that display name. */
  spentOn(provider: string): number
}

/** What the runs of this month cost, failed and stopped ones included. */
export function sums(query: RunsQuery = () => [], monthStart: () => number): Sums {
  // The column holds text: a number bound as a fraction ("1700000000000.0") would compare as
  // later than the same whole one, and lose a run of the month’s first moment.
  const since = () => BigInt(monthStart())
  const summed = () => spentSince(query, monthStart())
  // Asked before every paid call, over all runs of the month.
  const spent = () => query.spent?.(monthStart()) ?? summed()

  function byProvider() {
    const providers = [...summed()].filter(([provider]) => provider !== '')
    return new Map(providers.map(([provider, parts]) => [provider, parts / BILLIONTHS_A_DOLLAR]))
  }

  return {
    total: () => [...spent().values()].reduce((sum, parts) => sum + parts, 0) / BILLIONTHS_A_DOLLAR,
    spentOn: (provider) => (spent().get(provider) ?? 0) / BILLIONTHS_A_DOLLAR,
    byProvider,

    runsByProvider() {
      const rows = query<{ provider: string; runs: number; plan: number }>(
        `select ${PROVIDER} as provider, count(*) as runs,
           count(case when json_extract(json, '$.plan') then 1 end) as plan
         from @t where started >= ? and ${PROVIDER} is not null group by 1`,
        since(),
      )
      const uses = new Map(rows.map(({ provider, ...use }) => [provider, use]))
      const none = { runs: 0, plan: 0 }
      return new Map(
        [...byProvider()].map(([provider, usd]) => [
          provider,
          { ...(uses.get(provider) ?? none), usd },
        ]),
      )
    },

    byApp: () =>
      query<{ app: string; usd: number }>(
        `select app, sum(${COST}) as usd from @t
         where started >= ? and ${COST} > 0 group by app order by usd desc`,
        since(),
      ).map(({ app, usd }) => ({ app, usd })),

    byModel() {
      const rows = query<AppUse>(
        `select ${MODEL} as model, app, count(*) as runs, sum(${COST}) as usd, avg(${SECS}) as secs
         from @t where started >= ? and ${MODEL} is not null group by 1, 2`,
        since(),
      )
      const models = Map.groupBy(rows, ({ model }) => model)
      return new Map([...models].map(([model, uses]) => [model, together(uses)]))
    },
  }
}

/** One app’s runs on one model. */
interface AppUse {
  model: string
  app: string
  runs: number
  usd: number | null
  secs: number | null
}

function together(uses: AppUse[]) {
  const all: ModelUse = { runs: 0, usd: 0, apps: [] }
  for (const { app, runs, usd, secs } of uses) {
    if (secs !== null) {
      all.secs =
        all.secs === undefined ? secs : (all.secs * all.runs + secs * runs) / (all.runs + runs)
    }
    all.runs += runs
    all.usd += usd ?? 0
    all.apps.push({ app, runs })
  }
  all.apps.sort((a, b) => b.runs - a.runs)
  return all
}
