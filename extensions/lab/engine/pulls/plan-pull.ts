import { notBuilt } from '../not-built.ts'
import type { Box } from '../types/asks.ts'
import type { GoingPull, PullPlan, PullWant } from '../types/pulls.ts'

/** What it would take to pull a model or dataset for an experiment. Throws for what can’t be planned. */
export async function planPull(want: PullWant, experiment: string): Promise<PullPlan> {
  return notBuilt('planning a pull', want, experiment)
}

/** Why it can’t be pulled, or needn’t; undefined when it may begin. */
export function planStops(plan: PullPlan): string | undefined {
  return notBuilt('what stops a pull', plan)
}

/** A pull at work in words, as an experiment sees it. */
export function pullingLine(pull: GoingPull, experiment?: string): string {
  return notBuilt('a pull at work in words', pull, experiment)
}

/** What the person presses before a byte comes down. */
export function pullBox(plan: PullPlan): Box {
  return notBuilt('the box before a pull', plan)
}
