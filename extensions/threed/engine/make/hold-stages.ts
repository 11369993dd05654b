import { perEngine } from '#packages/engine'
import { getModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'

/** By model: ends what the month counts as spent for its make. */
const releases = perEngine(() => new Map<string, () => void>())

/**
 * The month counts as spent what the open stages of a model’s make are to cost. To be called with each
 * write that changes them.
 */
export function holdStages(id: string) {
  releaseStages(id)
  const stages = getModel(id)?.making?.stages ?? []
  const usd = stages
    .filter(({ state }) => state === 'waiting' || state === 'working')
    .reduce((sum, { about = 0 }) => sum + about, 0)
  if (usd > 0) releases().set(id, threed().e.models.ledger.hold(usd, 'runware'))
}

export function releaseStages(id: string) {
  releases().get(id)?.()
  releases().delete(id)
}
