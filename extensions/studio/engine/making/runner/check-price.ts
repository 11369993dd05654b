import { studio } from '../../state/studio.ts'
import type { MakingRequest } from '../types/records.ts'

/** Services round: what lies so near is the price. */
const NEAR_SHARE = 0.01
const NEAR_USD = 0.001

/** Notes whether the charge was the price; undefined when there is nothing to compare. */
export function checkPrice({
  id,
  model,
  task,
  cost,
  estimate,
  expected,
  bound,
}: Pick<MakingRequest, 'id' | 'model' | 'task' | 'cost' | 'estimate' | 'expected' | 'bound'>):
  | boolean
  | undefined {
  // What the service’s own count of the work implies is no ceiling.
  const price = expected ?? estimate
  if (price === null || cost === null) return undefined
  const over = cost - price
  const near = Math.max(NEAR_USD, price * NEAR_SHARE)
  const isCeiling = bound === 'max' && expected === undefined
  const verified = isCeiling ? over <= near : Math.abs(over) <= near

  const { e, checks } = studio()
  checks.put({
    id: `${model} ${task}`,
    model,
    task,
    status: verified ? 'verified' : 'price-mismatch',
    estimate: price,
    cost,
    request: id,
    at: e.store.now(),
  })
  return verified
}
