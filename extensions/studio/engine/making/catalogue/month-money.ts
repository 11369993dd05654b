import { studio } from '../../state/studio.ts'
import type { MonthMoney } from '../types/catalogue.ts'

/** This month’s spending, and what is left at OpenRouter. */
export async function monthMoney(): Promise<MonthMoney> {
  const { models, hooks } = studio().e
  await models.ledger.ready()
  const account = hooks.openrouter?.()
  const { total, limit, rule, line } = models.ledger.month()
  return {
    balance: (account?.state === 'connected' ? account.balance : undefined) ?? null,
    spent: Math.round(total * 100) / 100,
    cap: limit,
    capRule: rule.kind,
    line,
  }
}
