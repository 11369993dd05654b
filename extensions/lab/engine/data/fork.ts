import { notBuilt } from '../not-built.ts'
import type { Forked, ForkPlan } from '../types/keep.ts'

/** What a fork of the experiment would copy. */
export async function forkPlan(experiment: string): Promise<ForkPlan> {
  return notBuilt('a fork’s plan', experiment)
}

/** Makes an experiment from a copy of this one’s files; a question gives it a title of its own. */
export async function fork(
  experiment: string,
  options: { question?: string } = {},
): Promise<Forked> {
  return notBuilt('a fork', experiment, options)
}
