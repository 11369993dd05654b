/*
 * Prices a job as a unit price times an amount. An id in run form is priced by that run alone, any
 * other id by the library’s model. Where OpenRouter is among the runs, a listed video price for
 * the asked quality takes the place of the unit price.
 */
import { significant } from '../facts/numbers.ts'
import { skuUsd } from '../facts/prices.ts'
import { runParts } from '../facts/run-id.ts'
import type { Listing } from '../facts/types.ts'
import type { Reading } from './reading.ts'
import type { JobPrice, PriceJob } from './types.ts'

/** What a job would cost on a run, or on a model’s best one. */
export function jobPrice(
  id: string,
  job: PriceJob,
  reading: Reading,
  listing: Listing,
): JobPrice | undefined {
  const run = reading.run(id)
  const model = runParts(id) ? run : reading.get(id)
  if (!model?.price) return undefined

  const runs = run ? [run.runner] : model.runs
  const onOpenRouter = runs.some(({ provider }) => reading.kindOf(provider) === 'openrouter')
  const listedModel = onOpenRouter ? listing.find(run?.model ?? model.id) : undefined
  const usd = qualityUsd(listedModel?.video?.skus ?? {}, job) ?? model.price.usd
  const n = job.n ?? model.example
  return { usd: significant(usd * n, 4), n, per: model.price.per }
}

/** What OpenRouter asks for a second of video at this resolution. */
function qualityUsd(skus: Record<string, number>, { quality, sound = false }: PriceJob) {
  if (!quality) return undefined
  const ending = `_${quality.toLowerCase()}`
  const fitting = Object.entries(skus).filter(
    ([sku]) => sku.endsWith(ending) && !/reference|continuation|image/.test(sku),
  )
  // Sound that isn’t asked for counts as false, so a SKU without with_audio is preferred. When
  // none agrees on sound, the first of that quality stands in.
  const fittingSku = fitting.find(([sku]) => sku.includes('with_audio') === sound) ?? fitting[0]
  return fittingSku && skuUsd(...fittingSku)
}
