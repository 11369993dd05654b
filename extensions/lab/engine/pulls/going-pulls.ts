import { perEngine } from '#packages/engine'
import type { GoingPull, PullPlan } from '../types/pulls.ts'

/** The pulls at work, each once, whichever experiment asked. */
export const goingPulls = perEngine(() => new Map<string, GoingPull>())

export function pullKey({ kind, from, id }: Pick<PullPlan, 'kind' | 'from' | 'id'>): string {
  return `${kind}:${from}:${id}`
}

export function goingPull(plan: Pick<PullPlan, 'kind' | 'from' | 'id'>): GoingPull | undefined {
  return goingPulls().get(pullKey(plan))
}
