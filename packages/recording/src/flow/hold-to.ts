import type { Engine } from '#packages/engine'
import { PROVIDERS } from '#packages/models'

/** Of a cent: what binary fractions lose. */
const ROUNDING = 1e-6

/** Lets every paid provider spend so many dollars more this month. Answers with their new limits. */
export function holdTo(left: number, { ledger }: Engine['models']): Record<string, number> {
  const spent = ledger.byProvider()
  const limits: Record<string, number> = {}
  for (const { id, name, tier } of PROVIDERS) {
    if (tier !== 'paid') continue
    const cents = Math.floor(((spent.get(name) ?? 0) + left) * 100 + ROUNDING)
    const usd = Math.max(0, cents / 100)
    ledger.setLimit(id, { kind: 'fixed', usd })
    limits[id] = usd
  }
  return limits
}
