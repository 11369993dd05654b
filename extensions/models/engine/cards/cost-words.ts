import { unitPrice } from '#packages/models'
import type { LibraryCard } from '../types.ts'

/** What the model of a card costs; undefined while nothing but a plan runs it. */
export function costWords({ tier, price }: Pick<LibraryCard, 'tier' | 'price'>) {
  if (tier === 'free') return 'free'
  return tier === 'paid' ? unitPrice(price) : undefined
}
