import { z } from 'zod'
import type { FetchLike } from '#packages/store'
import { ADDRESSES } from '../addresses.ts'
import type { ImagePriceLine, ListedModel } from './types.ts'

const READ_MS = 20_000
const WORKERS = 6

/*
 * What is read of the service’s records. A field of another kind than expected counts as
 * missing: one odd model must not cost the whole list.
 */

const texts = z.array(z.string()).catch([])
const numbers = z.record(z.string(), z.unknown()).catch({}).transform(numbersOf)
const resolution = z
  .object({ resolution: z.object({ values: texts }) })
  .transform((parameters) => parameters.resolution.values)
  .catch([])

const modelRecord = z.object({
  id: z.string(),
  name: z.string().nullish().catch(null),
  description: z.string().catch(''),
  created: z.number().catch(0),
  context_length: z.number().catch(0),
  architecture: z
    .object({ input_modalities: texts, output_modalities: texts })
    .catch({ input_modalities: [], output_modalities: [] }),
  pricing: numbers,
  supported_parameters: texts,
  top_provider: z.object({ max_completion_tokens: z.number() }).nullish().catch(null),
})

const videoRecord = z.object({
  id: z.string(),
  supported_durations: z.array(z.number()).catch([]),
  supported_resolutions: texts,
  supported_frame_images: texts,
  pricing_skus: numbers,
})

const imageRecord = z.object({ id: z.string(), supported_parameters: resolution })

const priceLine = z.object({
  billable: z.string(),
  unit: z.string(),
  cost_usd: z.unknown().transform(numberOf),
  variant: z.string().nullish().catch(null),
})

const endpoint = z.object({
  supported_parameters: resolution,
  pricing: z.array(z.unknown()).catch([]),
})

type ModelRecord = z.infer<typeof modelRecord>
type VideoRecord = z.infer<typeof videoRecord>
type ImageFacts = NonNullable<ListedModel['image']>

/**
 * Every model that OpenRouter lists. It fails when the list of models can’t be read; without the
 * lists of video and image models, or the prices of one, it only knows less of those.
 */
export async function readListing(fetch: FetchLike) {
  const [models, videos, images] = await Promise.all([
    readList(fetch, '/api/v1/models?output_modalities=all'),
    readList(fetch, '/api/v1/videos/models').catch(() => []),
    readList(fetch, '/api/v1/images/models').catch(() => []),
  ])
  const videoOf = new Map(valid(videoRecord, videos).map((video) => [video.id, video]))
  const imageOf = await readImages(fetch, images)

  return {
    total: models.length,
    models: valid(modelRecord, models)
      // "…:free" and the like are other ways to pay for a model that is listed without them.
      .filter(({ id }) => !id.includes(':'))
      .map((model) => listedOf(model, videoOf.get(model.id), imageOf.get(model.id))),
  }
}

/** The image models’ sizes and prices; each model’s prices are a request of their own. */
async function readImages(fetch: FetchLike, records: unknown[]) {
  const images = new Map<string, ImageFacts>()
  const queue = valid(imageRecord, records)

  async function work() {
    for (let next = queue.shift(); next; next = queue.shift()) {
      const first = await readEndpoint(fetch, next.id).catch(() => undefined)
      const sizes = first?.supported_parameters.length
        ? first.supported_parameters
        : next.supported_parameters
      images.set(next.id, {
        ...(sizes.length > 0 && { resolutions: sizes }),
        lines: valid(priceLine, first?.pricing ?? []).flatMap(imagePriceLines),
      })
    }
  }
  await Promise.all(Array.from({ length: WORKERS }, work))
  return images
}

async function readEndpoint(fetch: FetchLike, id: string) {
  const answer = await readOpenrouter(fetch, `/api/v1/images/models/${id}/endpoints`)
  return z.object({ endpoints: z.array(endpoint) }).parse(answer).endpoints[0]
}

async function readList(fetch: FetchLike, path: string) {
  const answer = z
    .object({ data: z.array(z.unknown()) })
    .safeParse(await readOpenrouter(fetch, path))
  if (!answer.success) throw new Error(`OpenRouter answered without a list for ${path}`)
  return answer.data.data
}

async function readOpenrouter(fetch: FetchLike, path: string): Promise<unknown> {
  const response = await fetch(ADDRESSES.openrouter + path, {
    headers: { accept: 'application/json' },
    signal: AbortSignal.timeout(READ_MS),
  })
  if (response.ok) return response.json()
  await response.body?.cancel()
  throw new Error(`OpenRouter answered ${response.status} for ${path}`)
}

function listedOf(model: ModelRecord, video?: VideoRecord, image?: ImageFacts): ListedModel {
  const most = model.top_provider?.max_completion_tokens
  return {
    id: model.id,
    name: model.name || model.id,
    description: model.description,
    created: model.created,
    context: model.context_length,
    inputs: model.architecture.input_modalities,
    outputs: model.architecture.output_modalities,
    pricing: model.pricing,
    params: model.supported_parameters,
    ...(most && { most }),
    ...(video && { video: videoFactsOf(video) }),
    ...(image && { image }),
  }
}

function videoFactsOf(video: VideoRecord): ListedModel['video'] {
  const { supported_durations, supported_resolutions, supported_frame_images } = video
  return {
    ...(supported_durations.length > 0 && { durations: supported_durations }),
    ...(supported_resolutions.length > 0 && { resolutions: supported_resolutions }),
    ...(supported_frame_images.length > 0 && { frames: supported_frame_images }),
    ...(Object.keys(video.pricing_skus).length > 0 && { skus: video.pricing_skus }),
  }
}

function imagePriceLines({
  billable,
  unit,
  cost_usd,
  variant,
}: z.infer<typeof priceLine>): ImagePriceLine[] {
  if (cost_usd === undefined) return []
  return [{ billable, unit, usd: cost_usd, ...(variant && { variant }) }]
}

function valid<Schema extends z.ZodType>(schema: Schema, records: unknown[]): z.infer<Schema>[] {
  return records.flatMap((record) => {
    const { success, data } = schema.safeParse(record)
    return success ? [data] : []
  })
}

function numbersOf(prices: Record<string, unknown>) {
  const entries = Object.entries(prices).map(([name, value]) => [name, numberOf(value)] as const)
  return Object.fromEntries(
    entries.filter((price): price is [string, number] => price[1] !== undefined),
  )
}

/** The service writes some prices as numbers and some as text. */
function numberOf(value: unknown) {
  const isNumber = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')
  return isNumber && Number.isFinite(Number(value)) ? Number(value) : undefined
}
