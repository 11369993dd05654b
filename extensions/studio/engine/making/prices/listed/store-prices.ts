import { Clock } from '#packages/store'
import { studio } from '../../../state/studio.ts'
import type { ModelEntry } from '../../types/model.ts'
import type { ListedPrice, PriceRow } from '../../types/prices.ts'
import { priceKeyOf } from '../price-view.ts'
import type { Prices } from './price-problem.ts'

/** What else is known of a model when its prices are read. */
export type PriceState = Pick<PriceRow, 'problem' | 'provider' | 'tag' | 'status' | 'uptime'>

/** Keeps fresh prices, each with what it was before. */
export function storePrices(entry: ModelEntry, prices: Prices, state: PriceState) {
  const before = valuesOf(entry)
  const now = Clock.now()
  const keys = new Set([...Object.keys(prices), ...Object.keys(before)])
  const values = [...keys].map((key) => {
    const price = prices[key] ?? null
    const last = before[key] ?? firstOf(price, entry.researched?.[key])
    return [
      key,
      isSamePrice(price, last.value) ? last : { value: price, prev: last.value, changed: now },
    ]
  })
  putRow(entry, Object.fromEntries(values), state)
}

/** Keeps why the prices can’t be used. They stay as they were. */
export function storeProblem(entry: ModelEntry, state: PriceState) {
  putRow(entry, valuesOf(entry), state)
}

function valuesOf(entry: ModelEntry): PriceRow['values'] {
  return studio().prices.get(priceKeyOf(entry))?.values ?? {}
}

/** A price that is read for the first time may have moved since the entry was written. */
function firstOf(price: number | null, researched = price): ListedPrice {
  return { value: researched, prev: null, changed: null }
}

function isSamePrice(one: number | null, other: number | null): boolean {
  return one === other || (one !== null && other !== null && Math.abs(one - other) < 1e-12)
}

function putRow(entry: ModelEntry, values: PriceRow['values'], state: PriceState) {
  const { prices, closed } = studio()
  if (closed.aborted) return
  prices.put({ id: priceKeyOf(entry), values, fetched: Clock.now(), ...state })
}
