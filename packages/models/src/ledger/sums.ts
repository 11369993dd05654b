import { BILLIONTHS_A_DOLLAR, type RunSums, type Use } from '#packages/runs'
import { sum } from './money.ts'
import type { Ledger, ModelUse } from './types.ts'

type Sums = Pick<Ledger, 'total' | 'byProvider' | 'runsByProvider' | 'byApp' | 'byModel'> & {
  /** Through the provider of that display name. */
  spentOn(provider: string): number
}

const NOTHING: RunSums = { spent: () => new Map(), uses: () => [] }

/** What the runs of this month cost, failed and stopped ones included. */
export function sums(runs: RunSums = NOTHING, monthStart: () => number): Sums {
  // Asked before every paid call.
  const spent = () => runs.spent(monthStart())
  const uses = () => runs.uses(monthStart())

  function runsByProvider() {
    const ran = Map.groupBy(uses(), ({ provider = '' }) => provider)
    const charged = [...spent()].filter(([, parts]) => parts !== 0)
    const names = new Set([...ran.keys(), ...charged.map(([provider]) => provider)])
    names.delete('')
    return new Map(
      [...names].map((name) => {
        const own = ran.get(name) ?? []
        const plan = own.filter((use) => use.plan)
        return [name, { runs: runsOf(own), plan: runsOf(plan), usd: spentOn(name) }]
      }),
    )
  }

  function spentOn(provider: string) {
    return inDollars(spent().get(provider) ?? 0)
  }

  return {
    total: () => inDollars(sum([...spent().values()])),
    spentOn,
    runsByProvider,
    byProvider: () => new Map([...runsByProvider()].map(([name, { usd }]) => [name, usd])),

    byApp: () =>
      [...Map.groupBy(uses(), ({ app }) => app)]
        .map(([app, own]) => ({ app, usd: dollarsOf(own) }))
        .filter(({ usd }) => usd > 0)
        .sort((a, b) => b.usd - a.usd),

    byModel() {
      const models = Map.groupBy(uses(), ({ model = '' }) => model)
      models.delete('')
      return new Map([...models].map(([model, own]) => [model, modelUse(own)]))
    },
  }
}

function modelUse(uses: Use[]) {
  const all: ModelUse = { runs: 0, usd: dollarsOf(uses), apps: [] }
  const apps = [...Map.groupBy(uses, ({ app }) => app)]
  for (const [app, own] of apps.sort(([one], [other]) => (one < other ? -1 : 1))) {
    const runs = runsOf(own)
    const ended = sum(own.map((use) => use.ended))
    if (ended > 0) {
      const secs = sum(own.map(({ ms }) => ms)) / ended / 1000
      all.secs =
        all.secs === undefined ? secs : (all.secs * all.runs + secs * runs) / (all.runs + runs)
    }
    all.runs += runs
    all.apps.push({ app, runs })
  }
  all.apps.sort((a, b) => b.runs - a.runs)
  return all
}

function runsOf(uses: Use[]) {
  return sum(uses.map(({ runs }) => runs))
}

function dollarsOf(uses: Use[]) {
  return inDollars(sum(uses.map(({ cost }) => cost)))
}

function inDollars(parts: number) {
  return parts / BILLIONTHS_A_DOLLAR
}
