import { type By, upperFirst, usd } from '#packages/contracts'
import { cents } from '../../ledger/money.ts'
import type { ProviderMonth, SpendingMonth } from '../../ledger/types.ts'
import type { Choosing } from '../choice/choosing.ts'
import type { RoleName, SpendRefusal } from '../types.ts'

/**
 * Which monthly limit stops a job of this amount, and who could do it without passing it.
 * Undefined when there is room for it.
 */
export function spendRefusal(
  choosing: Choosing,
  amount: number,
  work?: RoleName,
  provider?: string,
): SpendRefusal | undefined {
  const { ledger } = choosing
  if (ledger.canSpend(amount, provider)) return undefined
  const all = ledger.month()
  const only = all.providers.length === 1 ? all.providers[0] : undefined
  const month = (provider && ledger.monthOf(provider)) || (only ?? all)
  const free = work ? freeWorkers(choosing, work) : []
  const instead = free.length > 0 ? `${free.join(', or ')} can do this instead. ` : ''
  return {
    line: overLimitLine(month, amount),
    fix: `${instead}Or raise your monthly spending in Settings › Spending.`,
  }
}

/** Who costs nothing for this work: helpers on a plan, then two models that run for free. */
function freeWorkers({ library, who, roleOf, helpers }: Choosing, { app, role }: RoleName) {
  const row = roleOf(app, role)
  if (!row) return []
  const can = (by: By) => !('refused' in who(app, role, by))
  const free = library.runs({ section: row.section }).filter((run) => run.tier === 'free')
  return [
    ...helpers()
      .filter(({ id }) => can({ helper: id }))
      .map(({ id, name, account }) => `${name} on your ${account} plan (by: { helper: '${id}' })`),
    ...free
      .values()
      .filter(({ id }) => can({ model: id }))
      .take(2)
      .map((run) => `${run.name} on ${run.providerName}, free (by: { model: '${run.id}' })`),
  ]
}

function overLimitLine(month: ProviderMonth | SpendingMonth, amount: number) {
  const { limit, left, total } = month
  const whose = `your monthly spending${'name' in month ? ` on ${month.name}` : ''}`
  const of = `${whose} of ${usd(limit ?? 0)}${takenOf(month)}`
  if (limit !== null && total >= limit)
    return `${upperFirst(of)} is used up: ${usd(total)} is spent.`
  const isHeld = limit !== null && left !== null && left < cents(limit - total)
  const beside = isHeld ? ' once what is being made is paid' : ''
  return `This would go over ${of}: it needs ${usd(amount, { about: true })}, and ${usd(left ?? 0)} is left${beside}.`
}

function takenOf(month: ProviderMonth | SpendingMonth) {
  if (!('name' in month)) return ''
  const { rule, of, name } = month
  if (rule.kind === 'fixed') return ' (the number you set)'
  if (rule.kind !== 'share' || of === null) return ''
  const percent = Math.round(rule.share * 1000) / 10
  return ` (${percent}% of the ${usd(of)} on your ${name} account at the start of the month)`
}
