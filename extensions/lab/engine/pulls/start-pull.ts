import { notBuilt } from '../not-built.ts'
import type { PullAsker, PullPlan } from '../types/pulls.ts'
import type { RunBy, RunRecord, StartedRun } from '../types/runs.ts'

/** Begins a pull as a run of the experiment, and doesn’t wait for it. Throws 409 when it goes already. */
export function startPull(experiment: string, plan: PullPlan, by: RunBy): StartedRun {
  return notBuilt('pulling', experiment, plan, by)
}

/** Shows a pull’s end in the experiment’s thread, and tells its next turn where the thing is. */
export function landed(
  experiment: string,
  plan: PullPlan,
  record: RunRecord,
  asked: PullAsker = {},
) {
  notBuilt('the end of a pull', experiment, plan, record, asked)
}
