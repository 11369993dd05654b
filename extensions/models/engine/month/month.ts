import { libraryIdOf } from '#packages/models'
import { models } from '../bound.ts'
import type { ModelMonth, MonthUse } from '../types.ts'

/** What one app ran on one model of one provider. */
interface Use {
  app: string
  model: string | null
  provider: string | null
  plan: 0 | 1
  runs: number
  usd: number
  /** The part of it that others charged, for work beside a run. */
  elsewhere: number
  /** How long its ended runs took together, and how many they are. */
  secs: number
  ended: number
  last: number
}

const USES = `
  select app,
    coalesce(json_extract(run.json, '$.model.id'), json_extract(run.json, '$.model')) as model,
    json_extract(run.json, '$.provider') as provider,
    coalesce(json_extract(run.json, '$.plan'), 0) as plan,
    count(*) as runs,
    total(json_extract(run.json, '$.cost')) as usd,
    total(case when json_extract(run.json, '$.elsewhere') is not null
      then (select sum(value) from json_each(run.json, '$.elsewhere')) end) as elsewhere,
    total(json_extract(run.json, '$.ended') - json_extract(run.json, '$.started')) / 1000 as secs,
    count(json_extract(run.json, '$.ended')) as ended,
    max(json_extract(run.json, '$.started')) as last
  from @t as run where started >= ? group by 1, 2, 3, 4`

/** This month’s runs, summed in the database. */
export function monthOf(): MonthUse {
  const { core, e } = models()
  const uses = e.runs.query<Use>(USES, BigInt(core.ledger.monthStart()))
  const onModels = uses.flatMap((use) => {
    const row = use.model ? libraryRow(use.model, use.plan === 1) : undefined
    return row ? [{ ...use, row }] : []
  })
  const byModel = Map.groupBy(onModels, ({ row }) => row)
  const byModelAt = Map.groupBy(
    onModels.filter(({ provider }) => provider),
    ({ row, provider }) => `${row}|${provider}`,
  )
  const plans = Map.groupBy(
    uses.filter(({ plan }) => plan),
    ({ app, provider }) => `${app}|${provider}`,
  )
  return {
    runs: sum(uses, 'runs'),
    total: core.ledger.total(),
    byModel: new Map([...byModel].map(([row, of]) => [row, modelMonth(of)])),
    byModelAt: new Map(
      [...byModelAt].map(([at, of]) => [
        at,
        { runs: sum(of, 'runs'), usd: sum(of, 'usd') - sum(of, 'elsewhere') },
      ]),
    ),
    plans: [...plans.values()].map((of) => ({
      app: of[0]?.app ?? '',
      provider: of[0]?.provider ?? '',
      runs: sum(of, 'runs'),
    })),
  }
}

/**
 * The library id of what a run calls its model: an id, a run id as Chat writes it, a name, or on a
 * plan "<helper>/<its model>". What the library lacks counts under its own name.
 */
function libraryRow(model: string, onPlan: boolean): string {
  const { library, who } = models().core
  if (!onPlan) return library.resolve(model)?.id ?? model
  const helper = who.helpers().find(({ id }) => model.startsWith(`${id}/`))
  const own = helper?.models.find(({ id }) => model === `${helper.id}/${id}`)
  return (helper && own && libraryIdOf(helper, own)) || model
}

function modelMonth(uses: Use[]): ModelMonth {
  const ended = sum(uses, 'ended')
  const apps = [...Map.groupBy(uses, ({ app }) => app)]
  return {
    runs: sum(uses, 'runs'),
    usd: sum(uses, 'usd'),
    plan: sum(
      uses.filter(({ plan }) => plan),
      'runs',
    ),
    apps: apps.map(([app, of]) => ({ app, runs: sum(of, 'runs') })).sort((a, b) => b.runs - a.runs),
    ...(ended > 0 && { secs: sum(uses, 'secs') / ended }),
    last: Math.max(...uses.map(({ last }) => last)),
  }
}

function sum<Key extends string>(rows: Record<Key, number>[], key: Key): number {
  return rows.reduce((all, row) => all + row[key], 0)
}
