import { roundUsd } from '#packages/contracts'
import { settings } from '../bound.ts'
import type { SpendingPage } from '../types.ts'

/* A month may have a hundred thousand runs: the database sums them, the latest first. */

const WORDS: Readonly<Record<string, string>> = {
  image: 'picture',
  video: 'video',
  sound: 'sound',
  page: 'layout',
  message: 'message',
  chat: 'chat',
  chart: 'chart',
  dashboard: 'chart',
}

const COST = "json_extract(run.json, '$.cost')"
const PLAN = "json_extract(run.json, '$.plan')"
/** A run on a plan costs nothing, unless something in it was paid for. */
const SPENT = `run.started >= ? and ${COST} > 0`

/** What each app spent, and on what. A run that made nothing counts as a run. */
export function appsThatSpent(since: number): SpendingPage['byApp'] {
  const { query } = settings().e.runs
  const costs = query<{ app: string; usd: number }>(
    `select app, sum(${COST}) as usd from @t as run where ${SPENT} group by app`,
    BigInt(since),
  )
  const rows = query<{ app: string; kind: string | null; n: number }>(
    `select app, json_extract(thing.value, '$.kind') as kind, count(*) as n
     from @t as run left join json_each(run.json, '$.made') as thing
     where ${SPENT} group by 1, 2 order by max(run.started) desc, min(thing.key)`,
    BigInt(since),
  )
  const byApp = Map.groupBy(rows, ({ app }) => app)
  return costs
    .sort((a, b) => b.usd - a.usd || a.app.localeCompare(b.app))
    .map(({ app, usd }) => ({ app, usd: roundUsd(usd), made: inKinds(byApp.get(app) ?? []) }))
}

function inKinds(made: { kind: string | null; n: number }[]): [string, number][] {
  const counts = new Map<string, number>()
  for (const { kind, n } of made) {
    const word = kind === null ? 'run' : Object.hasOwn(WORDS, kind) ? WORDS[kind] : 'file'
    counts.set(word ?? 'file', (counts.get(word ?? 'file') ?? 0) + n)
  }
  return [...counts].sort(([, a], [, b]) => b - a)
}

/** What ran on the person’s plans. */
export function plansUsed(since: number): SpendingPage['plans'] {
  const uses = settings().e.runs.query<{
    app: string
    logo: string | null
    provider: string | null
    runs: number
  }>(
    `select app, json_extract(run.json, '$.model.logo') as logo,
       json_extract(run.json, '$.provider') as provider, count(*) as runs
     from @t as run where run.started >= ? and ${PLAN}
     group by 1, 2, 3 order by max(run.started) desc`,
    BigInt(since),
  )
  const plans = new Map<string, SpendingPage['plans'][number]>()
  for (const { app, logo: own, provider, runs } of uses) {
    const logo = own ?? (provider ?? app).toLowerCase().replace(/\s+/g, '-')
    const plan = plans.get(`${app} ${logo}`) ?? { app, logo, runs: 0 }
    plan.runs += runs
    plans.set(`${app} ${logo}`, plan)
  }
  return [...plans.values()].sort((a, b) => b.runs - a.runs)
}
