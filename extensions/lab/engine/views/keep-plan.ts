import { notBuilt } from '../not-built.ts'
import type { KeepPlan } from '../types/views.ts'

/** What there is to keep of an experiment, and under which names. Throws 404. */
export async function keepPlanOf(experiment: string): Promise<KeepPlan> {
  return notBuilt('what there is to keep', experiment)
}
