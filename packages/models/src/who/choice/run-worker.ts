import { platformWords } from '#packages/os'
import { HOUSE_LINE, HOUSE_PROVIDER } from '../../facts/role-defaults.ts'
import { runId } from '../../facts/run-id.ts'
import type { ModelRun } from '../../library/types.ts'
import { whatOf } from '../roles/roles.ts'
import type { Refusal, RoleRow, Worker } from '../types.ts'
import { effortFor, headsOf, withLine } from '../words/lines.ts'
import { noPrice, workPrice } from '../words/prices.ts'
import { type Asked, type Choosing, refusal } from './choosing.ts'

/** The worker for one run of a model, once the work may go there and its price is known. */
export function runWorker(
  { providers, ledger }: Choosing,
  { row, by, from }: Asked,
  run: ModelRun,
  fellBack?: string,
): Worker | Refusal {
  const free = run.tier === 'free'
  if (row.house && run.provider !== HOUSE_PROVIDER) {
    const house = runId(HOUSE_PROVIDER, run.model)
    return refusal(`${HOUSE_LINE}.`, `Name it through OpenRouter (${house}), or leave by out.`)
  }
  if (free && !row.local) {
    return refusal(
      `${whatOf(row)} can’t run on a model on this ${platformWords().computer}.`,
      'Leave by out for the default, or name another from models.find.',
    )
  }
  if (!free && !run.tokens && !run.price) {
    return refusal(noPrice(`${run.name} on ${run.providerName}`), 'Pick another from models.find.')
  }

  const estimate = free ? 0 : estimateOf(row, run)
  const heads = free ? undefined : headsOf(ledger, estimate, run.provider)
  return withLine(
    row,
    {
      kind: free ? 'local' : 'builtin',
      id: run.id,
      model: run.model,
      name: run.name,
      logo: run.logo,
      provider: run.providerName,
      providerId: run.provider,
      tier: run.tier,
      priceWords: workPrice(row, run, estimate, providers),
      estimate,
      ...effortFor(by.effort, run.efforts ?? [], run.name, run.effort),
      by: from,
      ...(fellBack && { fellBack }),
      ...(heads && { heads }),
    },
    providers,
  )
}

function estimateOf({ job }: RoleRow, { tokens }: ModelRun) {
  return job && tokens ? job.in * tokens.in + job.out * tokens.out : null
}
