import { roundUsd } from '#packages/contracts'
import { type ConnectionView, cents } from '#packages/models'
import type { UsagePage, UsageReads } from '../types.ts'
import { paidLine, removedLine, shareOf } from './paid-line.ts'

/** What the month cost and what ran, by who ran it. */
export function usageOf(reads: UsageReads): UsagePage {
  const { ledger, views } = reads
  const { since, total, limit, providers, removed } = ledger.month()
  const lines = [
    ...providers.map((month) => paidLine(month, views.get(month.id))),
    ...removed.map(removedLine),
  ]
  const lefts = lines.flatMap(({ left }) => left ?? [])
  const spent = roundUsd(total)
  return {
    since,
    runs: reads.month.runs,
    paid: {
      total: spent,
      left: lefts.length > 0 ? cents(sum(lefts)) : null,
      limit,
      providers: lines.sort((a, b) => b.usd - a.usd),
    },
    ...unpaid(reads),
    spenders: ledger.byApp().map(({ app, usd }) => ({
      app,
      usd: roundUsd(usd),
      share: spent > 0 ? shareOf(usd, spent) : 0,
    })),
  }
}

/** What ran on plans and on this computer. */
function unpaid({ ledger, views, month }: UsageReads): Pick<UsagePage, 'plan' | 'mac'> {
  const uses = ledger.runsByProvider()
  const rowsOf = (wanted: ConnectionView['kind']) =>
    [...views.values()]
      .filter(({ kind }) => kind === wanted)
      .map(({ id, provider, name, logo }) => {
        const runs = uses.get(name)?.runs ?? 0
        return { id, provider, name, logo, runs }
      })
  const isConnected = ({ id }: { id: string }) => views.get(id)?.state === 'connected'

  function onPlan(app?: string, provider?: string) {
    const runs = month.plans
      .filter((use) => app === undefined || use.app === app)
      .filter((use) => provider === undefined || use.provider === provider)
    return sum(runs.map((use) => use.runs))
  }
  const byApp = (provider?: string) => ({
    design: onPlan('design', provider),
    code: onPlan('code', provider),
  })

  const helpers = rowsOf('plan').filter((row) => isConnected(row) || row.runs > 0)
  const here = rowsOf('mac').filter(isConnected)
  return {
    plan: {
      runs: onPlan(),
      ...byApp(),
      helpers: helpers.map((row) => ({ ...row, ...byApp(row.name) })),
    },
    mac: { runs: sum(here.map(({ runs }) => runs)), providers: here },
  }
}

function sum(numbers: readonly number[]): number {
  return numbers.reduce((all, number) => all + number, 0)
}
