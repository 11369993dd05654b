import { libraryIdOf } from '#packages/models'
import { BILLIONTHS_A_DOLLAR, type Use } from '#packages/runs'
import { models } from '../bound.ts'
import type { ModelMonth, MonthUse } from '../types.ts'

/** This month’s runs, summed by what they ran on. */
export function monthOf(): MonthUse {
  const { core, e } = models()
  const uses = e.runs.sums.uses(core.ledger.monthStart())
  const onModels = uses.flatMap((use) => {
    return use.model ? [{ ...use, row: libraryRow(use.model, use.plan) }] : []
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
    runs: sumOf(uses, 'runs'),
    total: core.ledger.total(),
    byModel: new Map([...byModel].map(([row, of]) => [row, modelMonth(of)])),
    byModelAt: new Map(
      [...byModelAt].map(([at, of]) => [
        at,
        { runs: sumOf(of, 'runs'), usd: dollars(sumOf(of, 'cost') - sumOf(of, 'elsewhere')) },
      ]),
    ),
    plans: [...plans.values()].map((of) => ({
      app: of[0]?.app ?? '',
      provider: of[0]?.provider ?? '',
      runs: sumOf(of, 'runs'),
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
  const ended = sumOf(uses, 'ended')
  const apps = [...Map.groupBy(uses, ({ app }) => app)]
  return {
    runs: sumOf(uses, 'runs'),
    usd: dollars(sumOf(uses, 'cost')),
    plan: sumOf(
      uses.filter(({ plan }) => plan),
      'runs',
    ),
    apps: apps
      .map(([app, of]) => ({ app, runs: sumOf(of, 'runs') }))
      .sort((a, b) => b.runs - a.runs),
    ...(ended > 0 && { secs: sumOf(uses, 'ms') / ended / 1000 }),
    last: Math.max(...uses.map(({ last }) => last)),
  }
}

function sumOf<Key extends string>(rows: Record<Key, number>[], key: Key): number {
  return rows.reduce((all, row) => all + row[key], 0)
}

function dollars(billionths: number) {
  return billionths / BILLIONTHS_A_DOLLAR
}
