import { SNAPSHOT } from '#packages/models'
import type { ModelEntry } from '../../types/model.ts'
import type { PriceChoice, VideoPricing } from '../../types/prices.ts'

type Prices = Record<string, number>

/**
 * What OpenRouter’s shipped listing tells of a video model that is billed by the second: its lengths,
 * its resolutions and its prices.
 */
export function listedVideo(id: string) {
  const { durations = [], resolutions = [], skus = {} } = listedModel(id)?.video ?? {}
  const names = Object.keys(skus)
  const prices = {
    pricing: { rule: 'video-seconds', skus: names.map((name) => priceChoice(name, resolutions)) },
    researched: keyed('sku.', Object.entries(skus)),
    knownSkus: names,
  } satisfies Pick<ModelEntry, 'pricing' | 'researched' | 'knownSkus'> & { pricing: VideoPricing }
  return { durations, resolutions, prices }
}

/** "duration_seconds_with_audio_720p" is the price of a second with sound at 720p. */
function priceChoice(key: string, resolutions: string[]): PriceChoice {
  const res = resolutions.filter((resolution) => key.endsWith(`_${resolution.toLowerCase()}`))
  const silent = key.includes('_without_audio')
  return {
    key,
    ...(res.length > 0 && { res }),
    ...((silent || key.includes('_with_audio')) && { audio: !silent }),
  }
}

/** What it asks for a picture. `photo`: the dollars for each one that goes in, which it doesn’t tell. */
export function picturePrices(id: string, photo?: number): Prices {
  const lines = listedModel(id)?.image?.lines ?? []
  const prices = lines.map(({ billable, unit, variant, usd }): [string, number] => [
    [billable, unit, variant?.toLowerCase()].filter(Boolean).join('.'),
    usd,
  ])
  return keyed('img.', photo === undefined ? prices : [...prices, ['input_image.image', photo]])
}

/** The price fields of its endpoint: most are dollars for a token. */
export function endpointPrices(id: string): Prices {
  return { ...keyed('ep.', Object.entries(listedModel(id)?.pricing ?? {})), 'ep.discount': 0 }
}

/** A price that only its description tells, as the pattern’s first group. */
export function describedPrice(id: string, pattern: string): Prices {
  const [, usd] = new RegExp(pattern, 'i').exec(listedModel(id)?.description ?? '') ?? []
  return { ...(usd && { 'desc.price': Number(usd) }), 'ep.discount': 0 }
}

function listedModel(id: string) {
  return SNAPSHOT.models.find((model) => model.id === id)
}

function keyed(prefix: string, prices: [name: string, usd: number][]): Prices {
  return Object.fromEntries(prices.map(([name, usd]) => [prefix + name, usd]))
}
