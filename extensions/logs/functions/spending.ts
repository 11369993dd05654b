import { z } from 'zod'
import { defineFunction, usd } from '#packages/contracts'
import { logs } from '../engine/bound.ts'
import { type MonthSpend, totals } from '../engine/spending.ts'

export const fn = defineFunction({
  name: 'logs.spending',
  tier: 'read',
  says: 'Totals by day, app or model, against the limit',
  input: z.object({
    period: z.enum(['today', '7 days', '30 days']).default('7 days'),
    by: z.enum(['day', 'app', 'model']).default('app'),
  }),
  effect: ['reads'],
  story: {
    doing: () => 'Adding up what was spent',
    done: (_, { summary }) => summary || 'Added up what was spent',
  },
  async run({ period, by }) {
    await logs().e.models.ledger.ready()
    const data = totals(period, by)
    const when = period === 'today' ? 'today' : `in ${period}`
    const { month } = data
    const summary = `${usd(data.total)} ${when}. This month: ${usd(month.spent)}${limitWords(month)}.`
    return { summary, data }
  },
})

function limitWords({ limit, none }: MonthSpend): string {
  if (none) return ''
  if (limit === null) return ', your monthly spending not known until OpenRouter is connected'
  return ` of ${usd(limit)}`
}
