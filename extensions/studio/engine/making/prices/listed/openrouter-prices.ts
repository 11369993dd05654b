import { isRecord } from '#packages/contracts'
import { upstreamId } from '../../models/registry.ts'
import type { ModelEntry } from '../../types/model.ts'
import { isNews, listedUsd, PriceProblem, type Prices } from './price-problem.ts'

type Json = Record<string, unknown>

const EP_FIELDS = [
  'prompt',
  'completion',
  'image',
  'audio',
  'image_output',
  'image_token',
  'discount',
] as const

/** The endpoint whose prices count. A model’s only one is it under any name. */
export function pinnedOf(
  { endpointTag }: ModelEntry,
  endpoints: readonly unknown[],
  field: 'tag' | 'provider_tag',
): Json | undefined {
  const records = endpoints.filter(isRecord)
  const [only] = records.length === 1 ? records : []
  return records.find((endpoint) => endpoint[field] === endpointTag) ?? only
}

export function endpointUsd(entry: ModelEntry, endpoints: readonly unknown[]): Prices {
  const { endpointTag, sameAs = [] } = entry
  const pinned = pinnedOf(entry, endpoints, 'tag')
  if (!pinned) {
    throw new PriceProblem(`OpenRouter no longer lists the ${endpointTag} endpoint we pin to`)
  }
  const prices = pricingOf(pinned)
  const other = endpoints.filter(isRecord).find((endpoint) => {
    const others = pricingOf(endpoint)
    return (
      sameAs.includes(String(endpoint.tag)) &&
      EP_FIELDS.some((field) => others[`ep.${field}`] !== prices[`ep.${field}`])
    )
  })
  if (other) {
    throw new PriceProblem(
      `The pinned endpoints ${endpointTag} and ${other.tag} now cost different amounts`,
    )
  }
  return prices
}

function pricingOf({ pricing }: Json): Prices {
  const fields = isRecord(pricing) ? pricing : {}
  const prices: Prices = { 'ep.discount': 0 }
  for (const field of EP_FIELDS) {
    const usd = listedUsd(fields[field])
    if (usd !== undefined) prices[`ep.${field}`] = usd
  }
  return prices
}

/** By OpenRouter’s list of video models. */
export function videoUsd(entry: ModelEntry, videos: readonly unknown[]): Prices {
  const video = videos.filter(isRecord).find(({ id }) => id === upstreamId(entry))
  if (!video) throw new PriceProblem('OpenRouter no longer lists this video model')
  const skus = isRecord(video.pricing_skus) ? video.pricing_skus : {}
  const prices: Prices = {}
  for (const [sku, value] of Object.entries(skus)) {
    if (isNews(entry, sku)) {
      throw new PriceProblem(`OpenRouter added a price "${sku}" that hasn't been researched`)
    }
    const usd = listedUsd(value)
    if (usd === undefined) {
      throw new PriceProblem(`Couldn't read the price "${sku}" (${String(value)})`)
    }
    prices[`sku.${sku}`] = usd
  }
  return prices
}

/** By the endpoints of OpenRouter’s image API. */
export function pictureUsd(entry: ModelEntry, endpoints: readonly unknown[]): Prices {
  const pinned = pinnedOf(entry, endpoints, 'provider_tag')
  if (!pinned) {
    throw new PriceProblem(
      `OpenRouter's image API no longer lists the ${entry.endpointTag} endpoint`,
    )
  }
  const lines = Array.isArray(pinned.pricing) ? pinned.pricing.filter(isRecord) : []
  const prices: Prices = {}
  for (const { billable, unit, variant, cost_usd } of lines) {
    // Some list "1K", others "1k".
    const name = [billable, unit, variant].filter(Boolean).join('.').toLowerCase()
    if (isNews(entry, name)) {
      throw new PriceProblem(
        `OpenRouter added an image price "${name}" that hasn't been researched`,
      )
    }
    const usd = listedUsd(cost_usd)
    if (usd === undefined) throw new PriceProblem(`Couldn't read the image price "${name}"`)
    prices[`img.${name}`] = usd
  }
  return prices
}

/** What a song costs stands in words alone. */
export function saidUsd({ pricing }: ModelEntry, description: string): Prices {
  if (pricing.rule !== 'flat-per-clip') return {}
  const [, text] = new RegExp(pricing.pattern, 'i').exec(description) ?? []
  const usd = listedUsd(text)
  if (usd === undefined) {
    throw new PriceProblem("The model's description no longer states its flat price")
  }
  return { 'desc.price': usd }
}
