import { messageOf } from '#packages/contracts'
import { failureSort } from '#packages/models'
import { onRunware, upstreamId } from '../../models/registry.ts'
import { imageEndpoints, modelEndpoints } from '../../services/listings.ts'
import type { ModelEntry } from '../../types/model.ts'
import { endpointUsd, pictureUsd, pinnedOf, saidUsd, videoUsd } from './openrouter-prices.ts'
import { PriceProblem, type Prices } from './price-problem.ts'
import { runwareUsd } from './runware-prices.ts'
import { type PriceState, storePrices, storeProblem } from './store-prices.ts'

const ON_RUNWARE: PriceState = { problem: null, provider: 'Runware', status: null, uptime: null }

interface Listing {
  prices: Prices
  /** What OpenRouter calls the endpoint, where pictures are made by one. */
  tag?: string
}

/**
 * Reads and keeps a model’s prices on each service that it has. Throws when they can’t be read; then
 * they stay as they were. `videos` is OpenRouter’s list of video models, if it could be read.
 */
export async function refreshModel(entry: ModelEntry, videos: readonly unknown[] | undefined) {
  if (entry.via === 'runware') return keepPrices(entry, ON_RUNWARE, () => onRunwarePage(entry))
  const form = onRunware(entry)
  if (form) await refreshSecondService(form)

  const { endpoints = [], description = '' } = await modelEndpoints(upstreamId(entry))
  const pinned = pinnedOf(entry, endpoints, 'tag') ?? {}
  const { provider_name: provider, status, uptime_last_1d: uptime } = pinned
  const state: PriceState = {
    problem: null,
    provider: ifText(provider) ?? null,
    tag: ifText(pinned.tag),
    status: typeof status === 'string' || typeof status === 'number' ? status : null,
    uptime: typeof uptime === 'number' ? uptime : null,
  }
  await keepPrices(entry, state, async () => {
    const prices = {
      ...endpointUsd(entry, endpoints),
      ...(entry.route === 'video' && videoUsd(entry, needVideos(videos))),
    }
    const pictures = await pictureListing(entry)
    return {
      tag: pictures?.tag ?? state.tag,
      prices: { ...prices, ...pictures?.prices, ...saidUsd(entry, description) },
    }
  })
}

async function keepPrices(entry: ModelEntry, state: PriceState, read: () => Promise<Listing>) {
  try {
    const { prices, tag } = await read()
    storePrices(entry, prices, { ...state, tag })
  } catch (error) {
    if (!(error instanceof PriceProblem)) throw error
    storeProblem(entry, { ...state, problem: error.message })
  }
}

/** The model can still be made with on OpenRouter, so its failure is no more than a problem there. */
async function refreshSecondService(form: ModelEntry) {
  try {
    await keepPrices(form, ON_RUNWARE, () => onRunwarePage(form))
  } catch (error) {
    // Nobody answered: that says nothing of the prices.
    if (failureSort(error) === 'offline') return
    storeProblem(form, { ...ON_RUNWARE, problem: messageOf(error) })
  }
}

async function onRunwarePage(entry: ModelEntry): Promise<Listing> {
  return { prices: await runwareUsd(entry) }
}

/** By OpenRouter’s image API; undefined for a model whose prices don’t stand there. */
async function pictureListing(entry: ModelEntry): Promise<Listing | undefined> {
  if (entry.route !== 'image' || entry.image?.listingPrices) return undefined
  const endpoints = await imageEndpoints(entry.id)
  const prices = pictureUsd(entry, endpoints)
  return { prices, tag: ifText(pinnedOf(entry, endpoints, 'provider_tag')?.provider_tag) }
}

function ifText(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined
}

function needVideos(videos: readonly unknown[] | undefined): readonly unknown[] {
  if (!videos) throw new Error("the video model list couldn't be loaded")
  return videos
}
