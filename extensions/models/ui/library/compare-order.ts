import type { LibraryFacts } from '../../engine/types.ts'

export type Order = 'price' | 'speed' | 'name'

export const ORDERS: { value: Order; label: string }[] = [
  { value: 'price', label: 'Cheapest' },
  { value: 'speed', label: 'Quickest' },
  { value: 'name', label: 'Name' },
]

const SPEEDS = { quick: 0, steady: 1, slow: 2 }

const BY: Record<Order, (a: LibraryFacts, b: LibraryFacts) => number> = {
  price: (a, b) => sampleCost(a) - sampleCost(b),
  // What was measured says more than a word; without either it comes last.
  speed: (a, b) => (a.secs ?? Infinity) - (b.secs ?? Infinity) || speedOf(a) - speedOf(b),
  name: (a, b) => a.name.localeCompare(b.name),
}

export function sorted(models: readonly LibraryFacts[], order: Order): LibraryFacts[] {
  return models.toSorted((a, b) => BY[order](a, b) || 0)
}

function sampleCost({ price, example }: LibraryFacts) {
  return price ? price.usd * example : Number.MAX_VALUE
}

function speedOf({ speed }: LibraryFacts) {
  return speed ? SPEEDS[speed] : 3
}
