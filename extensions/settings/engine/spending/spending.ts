import { roundUsd } from '#packages/contracts'
import { cents, type ProviderMonth } from '#packages/models'
import { changed, settings } from '../bound.ts'
import type { SpendingPage } from '../types.ts'
import { appsThatSpent, plansUsed } from './month-runs.ts'

type Payee = Pick<ProviderMonth, 'id' | 'name' | 'total'>

/** This month’s money, and what ran without any. */
export async function spending(): Promise<SpendingPage> {
  const { ledger, providers } = settings().e.models
  const views = await providers.views().catch(() => [])
  const { since, total, line, providers: paid, removed } = ledger.month()
  const rowOf = ({ id, name, total: spent }: Payee) => {
    const view = views.find((one) => one.id === id)
    const provider = view?.provider ?? id
    const logo = view?.logo ?? providers.def(provider)?.logo ?? 'generic'
    return { id, provider, name, logo, spent: roundUsd(spent) }
  }
  return {
    month: since,
    spent: roundUsd(total),
    askAbove: line,
    byApp: appsThatSpent(since),
    plans: plansUsed(since),
    providers: [
      ...paid.map(rowOf),
      ...removed.map((payee) => ({ ...rowOf(payee), removed: true as const })),
    ],
    others: views.flatMap(({ id, provider, name, logo, tier, ran }) =>
      tier === 'paid' ? [] : { id, provider, name, logo, tier, ran },
    ),
  }
}

/** The amount above which a run is asked about, in dollars. */
export function setSpending(line: number): void {
  const { models, events } = settings().e
  models.ledger.setLine(line)
  changed('spending')
  events.emit({ kind: 'signals' })
}

/** To the cent; undefined for what is no amount of dollars. */
export function dollarsOf(value: unknown): number | undefined {
  const amount = typeof value === 'string' && value.trim() ? Number(value) : value
  if (typeof amount !== 'number') return undefined
  const dollars = cents(amount)
  return Number.isFinite(dollars) && amount >= 0 ? dollars : undefined
}
