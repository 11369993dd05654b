import { mockMode } from '#packages/models'
import { studio } from '../../state/studio.ts'
import type { ModelEntry } from '../types/model.ts'
import type { PriceView } from '../types/prices.ts'

const NO_PRICES: PriceView = {
  get: () => null,
  source: 'live',
  problem: null,
  fetchedAt: null,
  uptime: null,
  changes: [],
}

/** A model’s prices as last read, else as they were when its entry was written. */
export function pricesFor(entry: ModelEntry): PriceView {
  // This computer and the person’s own plan cost nothing by the run.
  if (entry.via === 'apple' || entry.via === 'elevenlabs') return NO_PRICES
  const row = studio().prices.get(priceKeyOf(entry))
  if (!row) {
    return {
      ...NO_PRICES,
      get: (key) => entry.researched?.[key] ?? null,
      source: 'researched',
      problem: mockMode() ? null : "Live prices haven't loaded from OpenRouter yet",
    }
  }
  const { values, problem, fetched, uptime } = row
  return {
    get: (key) => (values[key] ? values[key].value : untoldUsd(entry, key)),
    source: 'live',
    problem,
    fetchedAt: fetched,
    uptime,
    changes: Object.entries(values).flatMap(([key, { value, prev, changed }]) =>
      changed === null ? [] : [{ key, old: prev, new: value, at: changed }],
    ),
  }
}

/**
 * OpenRouter’s image API may list only what comes out. What goes in costs as much as when the entry was
 * written, unless a price was listed once: then it counts, and its end too.
 */
function untoldUsd({ researched }: ModelEntry, key: string): number | null {
  return key.startsWith('img.input_') ? (researched?.[key] ?? null) : null
}

/** What OpenRouter calls the endpoint whose prices count: requests must name it so. */
export function endpointTagOf(entry: ModelEntry): string | undefined {
  return studio().prices.get(priceKeyOf(entry))?.tag ?? entry.endpointTag
}

/** The id of the row that holds its prices. */
export function priceKeyOf({ priceKey, id }: ModelEntry): string {
  return priceKey ?? id
}
