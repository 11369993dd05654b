import { notBuilt } from '../not-built.ts'
import type { MakeAsk, MakePlan } from '../types/makers.ts'
import type { Tier } from '../types/model.ts'

/** Who makes it: the first of the tier’s line that the account has. */
export function planFor(ask: MakeAsk): MakePlan {
  return notBuilt('planFor', ask)
}

/** Who pulls one thing out of a photo. */
export function pullPlan(tier: Tier = 'quick'): MakePlan {
  return notBuilt('pullPlan', tier)
}
