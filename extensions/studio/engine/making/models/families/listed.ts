import { SNAPSHOT } from '#packages/models'
import type { ModelEntry } from '../../types/model.ts'

type Listed = Required<Pick<ModelEntry, 'researched' | 'knownSkus'>>

/** What OpenRouter’s shipped listing asks for a video, with the names of its prices. */
export function videoPrices(id: string): Listed {
  const skus = listed(id)?.video?.skus ?? {}
  return { researched: keyed('sku.', Object.entries(skus)), knownSkus: Object.keys(skus) }
}

/** What it asks for a picture. */
export function picturePrices(id: string): Listed['researched'] {
  const lines = listed(id)?.image?.lines ?? []
  return keyed(
    'img.',
    lines.map(({ billable, unit, variant, usd }) => [
      [billable, unit, variant].filter(Boolean).join('.'),
      usd,
    ]),
  )
}

/** What it asks for a token, or whatever else its price fields count. */
export function endpointPrices(id: string): Listed['researched'] {
  return { ...keyed('ep.', Object.entries(listed(id)?.pricing ?? {})), 'ep.discount': 0 }
}

function listed(id: string) {
  return SNAPSHOT.models.find((model) => model.id === id)
}

function keyed(prefix: string, prices: [name: string, usd: number][]): Record<string, number> {
  return Object.fromEntries(prices.map(([name, usd]) => [prefix + name, usd]))
}
