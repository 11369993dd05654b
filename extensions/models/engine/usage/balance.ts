import { type FunctionResult, roundUsd, usd } from '#packages/contracts'
import type { ProviderMonth } from '#packages/models'
import { models } from '../bound.ts'

/** What `models.balance` tells of one paid provider, in US dollars. */
interface Balance {
  id: string
  name: string
  /** Null when it isn’t told. */
  left: number | null
  /** This month. */
  spent: number
  limit: number | null
}

/** The money left with each paid provider, and what went there this month. */
export async function balance(): Promise<FunctionResult> {
  const { core, account } = models()
  const [openrouter] = await Promise.all([account.balance(), core.ledger.ready()])
  const paid = core.ledger.month().providers
  const providers = await Promise.all(paid.map((month) => balanceOf(month, openrouter)))
  return { summary: summaryOf(openrouter, providers), data: { openrouter, providers } }
}

async function balanceOf(
  { id, name, total, limit }: ProviderMonth,
  openrouter: number | null,
): Promise<Balance> {
  const read = async () =>
    (await models()
      .core.providers.balance(id)
      .catch(() => null)) ?? null
  const balance = id === 'openrouter' ? openrouter : await read()
  return { id, name, left: balance, spent: roundUsd(total), limit }
}

function summaryOf(openrouter: number | null, providers: Balance[]) {
  if (openrouter !== null && providers.length <= 1) return `${usd(openrouter)} left on OpenRouter`
  return providers.map(balanceLine).join('; ') || 'OpenRouter isn’t connected.'
}

function balanceLine({ name, left, spent, limit }: Balance) {
  const leftWords = left === null ? '' : `${usd(left)} left, `
  const limitWords = limit === null ? '' : ` of ${usd(limit)}`
  return `${name}: ${leftWords}${usd(spent)} spent${limitWords} this month`
}
