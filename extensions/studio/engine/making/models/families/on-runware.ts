/*
 * How a video model runs on Runware. Its ids, and the rate that it is known by, stand in the table of
 * `packages/models`. Further rates are named as that one is: where Runware names one otherwise, its
 * price is missing and nothing is sent.
 */

import { RUNWARE_VIDEOS } from '#packages/models'
import type { ModelEntry, RunwareSpec } from '../../types/model.ts'
import type { VideoPricing } from '../../types/prices.ts'

type RunwarePricing = Extract<VideoPricing, { rule: 'runware-rates' }>
type Rate = RunwarePricing['rates'][number]

/** What all models that run there alone have in common. */
export function onlyOnRunware(id: string) {
  return {
    id,
    name: runwareRow(id).name,
    via: 'runware',
    route: 'video',
    makes: 'video',
    warnings: [],
  } satisfies Partial<ModelEntry>
}

export function runwareSpec(id: string, more: Partial<RunwareSpec> = {}): RunwareSpec {
  const { slug, air } = runwareRow(id)
  return { slug, air, taskType: 'videoInference', ...more }
}

/** Its prices by the second: `own` is what the known rate is for, each further one tells its dollars. */
export function runwarePrices(
  id: string,
  own: Omit<Rate, 'label'> = {},
  further: (Rate & { usd: number })[] = [],
  terms: Omit<RunwarePricing, 'rule' | 'rates'> = {},
) {
  const { rate, usd } = runwareRow(id)
  const rates = [{ ...own, label: rate, usd }, ...further]
  return {
    pricing: {
      rule: 'runware-rates',
      rates: rates.map(({ usd: _, ...each }): Rate => each),
      ...terms,
    } satisfies RunwarePricing,
    researched: Object.fromEntries(rates.map((each) => [`rw.${each.label}`, each.usd])),
  }
}

function runwareRow(id: string) {
  const video = RUNWARE_VIDEOS.find(({ same }) => same === id)
  if (!video) throw new Error(`Runware’s table has no video model ${id}`)
  return video
}
