import { type By, usd } from '#packages/contracts'
import { platformWords } from '#packages/os'
import type { ModelRun } from '../../library/types.ts'
import { whatOf } from '../roles/roles.ts'
import type { Refusal, RoleRow, Worker, WorkerFrom } from '../types.ts'
import { unitPrice } from '../words/prices.ts'
import { type Choosing, refusal } from './choosing.ts'
import type { Way } from './ways.ts'

/** The worker for one run of a model, once the work may go there and its price is known. */
export function runWorkers({ providers, words }: Choosing) {
  return function runWorker(
    row: RoleRow,
    { run, fellBack }: Way,
    by: By,
    from: WorkerFrom,
  ): Worker | Refusal {
    const free = run.tier === 'free'
    if (free && !row.local) {
      return refusal(
        `${whatOf(row)} can’t run on a model on this ${platformWords().computer}.`,
        'Leave by out for the default, or name another from models.find.',
      )
    }
    if (!free && !run.tokens && !run.price) {
      return refusal(
        `The price of ${run.name} on ${run.providerName} can’t be told, so it doesn’t run.`,
        'Pick another from models.find.',
      )
    }

    const estimate = free ? 0 : estimateOf(row, run)
    const heads = free ? undefined : words.headsOf(estimate, run.provider)
    const worker = {
      kind: free ? 'local' : 'builtin',
      id: run.id,
      model: run.model,
      name: run.name,
      logo: run.logo,
      provider: run.providerName,
      providerId: run.provider,
      tier: run.tier,
      priceWords: priceWords(row, run, estimate),
      estimate,
      ...words.effortFor(by.effort, run.efforts ?? [], run.name, run.effort),
      by: from,
      ...(fellBack && { fellBack }),
      ...(heads && { heads }),
    } as const satisfies Omit<Worker, 'line'>
    return { ...worker, line: words.lineOf(row, worker) }
  }

  function priceWords({ job }: RoleRow, run: ModelRun, estimate: number | null) {
    if (run.tier === 'free') {
      const own = providers.def(run.kind)?.kind === 'address'
      return own ? 'free, on your own server' : `free, on this ${platformWords().computer}`
    }
    if (estimate === null || !job) return unitPrice(run.price)
    return usd(estimate, { about: true, per: job.per })
  }
}

function estimateOf({ job }: RoleRow, { tokens }: ModelRun) {
  return job && tokens ? job.in * tokens.in + job.out * tokens.out : null
}
