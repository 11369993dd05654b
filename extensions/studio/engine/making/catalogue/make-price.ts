import { taskFor } from '../models/task-for.ts'
import { defaultRun } from '../prices/default-run.ts'
import { estimate } from '../prices/estimate.ts'
import { taskOf } from '../rules/grid.ts'
import { kindOfOutput } from '../rules/kind-words.ts'
import { toMillionth } from '../rules/to-millionth.ts'
import type { MakePrice } from '../types/catalogue.ts'
import type { MakingPart } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { RunParams } from '../types/prices.ts'

/** A clip’s length where nothing tells it. */
const USUAL_SECONDS = 5

/** What a model costs by the unit for a part; 0 where its price can’t be worked out. */
export function makePrice(entry: ModelEntry, part: MakingPart): MakePrice {
  const { pricing, video, provider } = entry
  if (pricing.rule === 'plan') return { usd: 0, per: 'letters', plan: `on your ${provider} plan` }
  if (pricing.rule === 'local') return { usd: 0, per: 'image', free: true }
  const task = taskFor(part, entry)
  if (!task) return { usd: 0, per: 'message', about: true }

  const { params, facts } = defaultRun(entry, taskOf(task))
  const priceWith = (more: RunParams = {}) => estimate(entry, task, { ...params, ...more }, facts)
  const { cost, variable } = priceWith()
  const usd = cost ?? 0
  switch (kindOfOutput(entry.makes)) {
    case 'image':
      return { usd: toMillionth(usd / Math.max(1, params.count ?? 1)), per: 'image' }
    case 'video': {
      const seconds = params.seconds || USUAL_SECONDS
      const price: MakePrice = { usd: toMillionth(usd / seconds), per: 'second' }
      if (video?.tool) price.about = true
      const loud = video?.sound === 'choice' ? priceWith({ audio: true }).cost : null
      if (loud !== null) price.withSound = toMillionth(loud / seconds)
      return price
    }
    case 'sound':
      return pricing.rule === 'per-output-second'
        ? { usd: variable?.per ?? 0, per: 'second', about: true }
        : { usd, per: 'song' }
    case 'text':
      return { usd, per: 'message', about: true }
  }
}
