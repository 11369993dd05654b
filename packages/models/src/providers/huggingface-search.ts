import { ADDRESSES } from '../addresses.ts'
import { type HubModel, hubOffer } from './huggingface-offers.ts'
import {
  HUGGING_FACE,
  liveOf,
  type RoutedModels,
  routedModels,
  type Server,
} from './huggingface-router.ts'
import { get, json } from './model-lists.ts'
import { bearer } from './provider-key.ts'
import { listRefusal } from './refusals.ts'
import type { FoundOffers, Offer, OfferQuery, ProviderContext } from './types.ts'

/** The models that the hub counts at most. */
const MOST = 500
const SHOWN = 50

const TEXT = { pipeline_tag: 'text-generation' }
const EXPANDED = ['inferenceProviderMapping', 'downloads', 'lastModified', 'pipeline_tag']

interface ServedModel extends HubModel {
  inferenceProviderMapping?: (Server & { details?: Pick<Server, 'pricing'> })[]
}

/** Searches the hub’s text models: those that some service runs come first. */
export async function searchHub(
  ctx: ProviderContext,
  { words, inference, order }: OfferQuery,
): Promise<FoundOffers> {
  const search = words.trim()
  const servedQuery = new URLSearchParams({
    search,
    sort: order === 'newest' ? 'lastModified' : 'downloads',
    direction: '-1',
    ...TEXT,
    inference_provider: 'all',
    limit: String(SHOWN),
  })
  for (const field of EXPANDED) servedQuery.append('expand[]', field)
  const allQuery = new URLSearchParams({ search, ...TEXT, limit: String(MOST) })
  const [served, all, routed] = await Promise.all([
    modelsFor<ServedModel>(ctx, servedQuery),
    modelsFor<HubModel>(ctx, allQuery),
    routedModels(ctx).catch((): RoutedModels => new Map()),
  ])

  const running = (served ?? []).map((model) => hubOffer(model, serversOf(model, routed)))
  const total = all?.length ?? running.length
  const ids = new Set(running.map(({ id }) => id))
  const others = inference ? [] : (all ?? []).filter(({ id }) => !ids.has(id)).slice(0, SHOWN)
  const offers = [...running, ...others.map((model) => hubOffer(model, []))]
  return {
    offers: order === 'cheapest' ? cheapestFirst(offers) : offers,
    total,
    running: running.length,
    more: total >= MOST,
  }
}

/** Whether some service runs this very model; throws when the hub doesn’t tell. */
export async function runsAtHub(ctx: ProviderContext, id: string, key: string): Promise<boolean> {
  const name = HUGGING_FACE
  const path = id.split('/').map(encodeURIComponent).join('/')
  const url = `${ADDRESSES.huggingface}/api/models/${path}?expand[]=inferenceProviderMapping`
  const response = await get(ctx, url, { name, headers: bearer(key) })
  if (response.status === 404) return false
  if (!response.ok) throw listRefusal(response.status, { name })
  const model = (await json(response, name)) as Pick<ServedModel, 'inferenceProviderMapping'> | null
  // One model’s services stand by their names, those of a list in lists.
  return liveOf(Object.values(model?.inferenceProviderMapping ?? {})).length > 0
}

/** Undefined when the hub gave no list. */
async function modelsFor<Model>(ctx: ProviderContext, query: URLSearchParams) {
  const name = HUGGING_FACE
  const response = await get(ctx, `${ADDRESSES.huggingface}/api/models?${query}`, { name })
  const models = await json(response, name)
  return Array.isArray(models) ? (models as Model[]) : undefined
}

/** The router knows prices and tools; the hub also knows models that are new there. */
function serversOf({ id, inferenceProviderMapping }: ServedModel, routed: RoutedModels) {
  return (
    routed.get(id.toLowerCase())?.servers ??
    liveOf(inferenceProviderMapping?.map((server) => ({ ...server, ...server.details })))
  )
}

function cheapestFirst(offers: Offer[]) {
  const usd = ({ price }: Offer) => price?.usd ?? Number.MAX_VALUE
  return offers.toSorted((a, b) => usd(a) - usd(b))
}
