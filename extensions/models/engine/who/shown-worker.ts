import { present, usd } from '#packages/contracts'
import {
  type ModelRun,
  modelOfHelper,
  type RoleRow,
  THREED_PICKS,
  unitPrice,
  upperFirst,
  type Worker,
} from '#packages/models'
import { platformWords } from '#packages/os'
import { models } from '../bound.ts'
import type { ShownWorker } from '../types.ts'

/** A worker as screens and summaries show it. */
export function workerOf(role: RoleRow, worker: Worker): ShownWorker {
  const { helper, model, logo, tier } = worker
  const { library } = models().core
  return present({
    ...namesOf(role, worker),
    logo,
    tier,
    price: priceOf(role, worker),
    model: !helper && library.has(model) ? model : undefined,
  })
}

function namesOf({ builtin }: RoleRow, worker: Worker): Pick<ShownWorker, 'name' | 'detail'> {
  const { id, helper, name, provider } = worker
  if (helper) return { name: provider, detail: modelOfHelper(worker) }
  if (builtin === 'threed') {
    const pick = Object.entries(THREED_PICKS).find(([key]) => id === `threed/${key}`)?.[1]
    return { name: pick?.name ?? name, detail: `${nameOf(worker.model)} · ${provider}` }
  }
  return { name, detail: id === 'auto' ? undefined : provider }
}

/** A model’s name in the library, else its id. */
export function nameOf(model: string): string {
  return models().core.library.get(model)?.name ?? model
}

/** What the worker costs for this work, in words. The `run` that it works on is looked up if absent. */
export function priceOf(role: RoleRow, worker: Worker, run?: ModelRun): string {
  const { id, tier, estimate, priceWords, providerId = '' } = worker
  const { providers, library } = models().core
  if (role.builtin === 'threed') return upperFirst(priceWords)
  if (tier === 'subscription') return planPrice(role)
  if (tier === 'free') {
    const own = providers.get(providerId)?.provider === 'address'
    return own ? 'On your own server' : `On this ${platformWords().computer}`
  }
  if (id === 'auto') return 'Priced before it runs'
  if (estimate !== null && role.job) return usd(estimate, { about: true, per: role.job.per })
  const price = (run ?? library.run(id))?.price
  return price ? unitPrice(price) : upperFirst(priceWords)
}

/** What a plan asks for each job: nothing. */
export function planPrice({ job }: RoleRow): string {
  return usd(0, { per: job?.per ?? 'a use' })
}
