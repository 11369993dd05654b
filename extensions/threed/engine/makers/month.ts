import { usd } from '#packages/contracts'
import { threed } from '../models/threed.ts'
import type { RunwareMonth } from '../types/makers.ts'

export function monthNow(): RunwareMonth | undefined {
  const month = threed().e.models.ledger.monthOf('runware')
  return month && { spent: month.total, limit: month.limit, left: month.left }
}

/** Why the month has no room for so many US dollars more; undefined when it has. */
export function monthRefusal(dollars: number): string | undefined {
  if (threed().e.models.ledger.canSpend(dollars, 'runware')) return undefined
  return `That would go over your monthly spending on Runware (${usd(monthNow()?.left ?? 0)} left). Raise it in Settings › Spending.`
}
