import { roundUsd } from '#packages/contracts'
import { threed } from '../../models/threed.ts'
import type { MakeStage, ModelMaking } from '../../types/model.ts'

/** Charges a run what its stages cost and it doesn’t know of: the engine may have ended between the two. */
export function chargeRest({ run, stages }: Pick<ModelMaking, 'run' | 'stages'>) {
  const { runs } = threed().e
  const unpaid = roundUsd(spentOn(stages) - (runs.costOf(run) ?? 0))
  if (unpaid > 0) runs.cost(run, unpaid, 'Runware')
}

/** What stages have cost, in US dollars. */
export function spentOn(stages: readonly MakeStage[] = []): number {
  return stages.reduce((sum, { usd = 0 }) => sum + usd, 0)
}
