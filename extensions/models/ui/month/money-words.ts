import { usd } from '#packages/contracts'
import type { ShownMoney } from '../../engine/types.ts'

/** What is left to spend at a provider. */
export function moneyLeft(money: ShownMoney): string {
  if (money.kind === 'left') return `${usd(money.usd)} left`
  const { left, of, unit } = money
  return `${left.toLocaleString('en')}${of ? ` of ${of.toLocaleString('en')}` : ''} ${unit} left`
}
