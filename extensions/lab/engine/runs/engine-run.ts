import { notBuilt } from '../state/not-built.ts'
import type { EngineWork, RunBy, RunKind, RunRecord, StartedRun } from '../types/runs.ts'

/** Work of the engine as a run of an experiment, with a number and a record. */
export function engineRun(
  experiment: string,
  kind: RunKind,
  ran: string,
  extra: Partial<RunRecord>,
  by: RunBy,
  work: EngineWork,
): StartedRun {
  return notBuilt('engineRun', experiment, kind, ran, extra, by, work)
}
