import type { ConnectionView } from '#packages/models'
import type { ProviderRow } from '../types.ts'

/** What is left with a provider that costs money, and when that was read. */
export function moneyOf({ tier, money }: ConnectionView): Pick<ProviderRow, 'money' | 'moneyAt'> {
  if (tier !== 'paid' || money.kind === 'none') return {}
  const { at: moneyAt } = money
  if (money.kind === 'balance') return { money: { kind: 'left', usd: money.usd }, moneyAt }
  const { left, of, unit } = money
  return { money: { kind: 'units', left, ...(of !== undefined && { of }), unit }, moneyAt }
}
