import { usd } from '#packages/contracts'
import type { UnitPrice } from '../../facts/types.ts'

/** "about $0.02 a message". */
export function unitPrice(price: UnitPrice | null) {
  return price ? usd(price.usd, price) : 'price unknown'
}
