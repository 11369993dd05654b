import { usd } from '#packages/contracts'
import type { ProviderRow } from '../../../engine/types.ts'

/** What a connection does for the person, in one line. */
export function providerLine(row: ProviderRow): string {
  const { state, error, runs, tier, spent } = row
  if (error || state === 'failed') return error ?? 'It doesn’t answer.'
  const pays = { free: 'free', subscription: 'on your plan', paid: `${usd(spent)} this month` }
  return `Runs ${runs} of your models · ${pays[tier]}`
}

/** What is left to spend there; undefined where that means nothing. */
export function moneyLeft({ money, untold }: ProviderRow): string | undefined {
  if (untold) return 'It doesn’t tell what is left.'
  if (!money) return undefined
  if (money.kind === 'left') return `${usd(money.usd)} left`
  const of = money.of === undefined ? '' : ` of ${money.of.toLocaleString('en')}`
  return `${money.left.toLocaleString('en')}${of} ${money.unit} left`
}
